import {
  type ComponentType,
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useLayoutEffect,
  useState,
} from 'react';

/** What stands where a screen will be, if its code doesn't come at once. */
export const ScreenPlaceholder = createContext<ReactNode>(null);

/** By then a start is over, even on a slow machine. */
const START_MS = 2000;
const startIsOver = new Promise((resolve) => setTimeout(resolve, START_MS));

/** A placeholder that goes again at once would only flicker. */
const PLACEHOLDER_AFTER_MS = 150;

/**
 * Lazy loading: a screen whose code comes when it is first drawn, or early: as the window opens, or soon after. It
 * shows as soon as the code is there; React's own `lazy` would hold it back for a third of a second, once it has drawn
 * a placeholder.
 */
export function loadScreen<Name extends string, Props extends object>(
  importFile: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
  { early, isClosedAtStart }: { early?: 'at once' | 'soon'; isClosedAtStart?: boolean } = {},
): ComponentType<Props> {
  let loaded: ComponentType<Props> | undefined;
  async function load() {
    loaded = (await importFile())[name];
    return loaded;
  }
  // A failure shows when the screen is drawn, which loads it again.
  const loadEarly = () => load().catch(() => {});
  if (early === 'at once') loadEarly();
  if (early === 'soon') startIsOver.then(loadEarly);
  // It is part of the window from the beginning, but what the window shows first needs the time more.
  const loadToDraw = isClosedAtStart ? () => startIsOver.then(load) : load;

  // biome-ignore lint/correctness/noComponentHookFactories: called once for each screen, when the window opens
  return function Screen(props: Props) {
    const [LoadedScreen, setLoadedScreen] = useState(() => loaded);
    useLayoutEffect(() => {
      if (LoadedScreen) return;
      loadToDraw().then(
        (screen) => setLoadedScreen(() => screen),
        (error) =>
          setLoadedScreen(() => {
            throw error; // to the error boundary around it
          }),
      );
    }, [LoadedScreen]);
    return LoadedScreen ? <LoadedScreen {...props} /> : <LatePlaceholder />;
  };
}

function LatePlaceholder() {
  const placeholder = useContext(ScreenPlaceholder);
  const [isLate, setIsLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsLate(true), PLACEHOLDER_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  return isLate && placeholder;
}
