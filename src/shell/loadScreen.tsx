import {
  type ComponentType,
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useLayoutEffect,
  useState,
} from 'react';

/** Shown in place of a screen whose code doesn't load at once. */
export const ScreenPlaceholder = createContext<ReactNode>(null);

/** Longer than startup takes, even on a slow machine. */
const START_MS = 2000;
const startIsOver = new Promise((resolve) => setTimeout(resolve, START_MS));

/** A placeholder that disappears again at once would only flicker. */
const PLACEHOLDER_AFTER_MS = 150;

/**
 * Lazy loading: loads the code of a screen when it is first rendered, or earlier: when the window opens, or soon after.
 * The screen appears as soon as its code is loaded. React's own `lazy` would delay it for a third of a second after
 * rendering a placeholder.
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
  // Errors are ignored here, because rendering the screen loads it again and reports them.
  const loadEarly = () => load().catch(() => {});
  if (early === 'at once') loadEarly();
  if (early === 'soon') startIsOver.then(loadEarly);
  // A closed screen is rendered from the beginning, but its code waits until the start is over, to leave the time to
  // what the window shows first.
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
