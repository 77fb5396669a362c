import { type ComponentType, lazy, useState } from 'react';

/**
 * A screen whose code comes when it is first drawn, or early, as soon as the window opens. One that is here already
 * shows in the same frame; React would otherwise draw its placeholder for a moment even then.
 */
export function loadScreen<Name extends string, Props extends object>(
  importFile: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
  { early = false } = {},
): ComponentType<Props> {
  let loaded: ComponentType<Props> | undefined;
  async function load() {
    loaded = (await importFile())[name];
    return { default: loaded };
  }
  const LateScreen = lazy(load);
  // A failure shows when the screen is drawn, which loads it again.
  if (early) load().catch(() => {});

  // biome-ignore lint/correctness/noComponentHookFactories: called once for each screen, when the window opens
  return function Screen(props: Props) {
    const [LoadedScreen] = useState(() => loaded ?? LateScreen);
    return <LoadedScreen {...props} />;
  };
}
