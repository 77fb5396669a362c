import type { ComponentType } from 'react';

/** Loads the root component of this window, and nothing that only other windows need. */
export async function resolveWindowRoot(): Promise<ComponentType> {
  const { MainWindowRoot } = await import('./MainWindowRoot');
  return MainWindowRoot;
}
