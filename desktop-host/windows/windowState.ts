import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { AppWindow, Display, Rectangle } from '../platform/platform';

const DEFAULT_SIZE = { width: 1032, height: 878 };
/** So much of the window must lie on a display for its place to be kept. */
const VISIBLE_PART = { width: 160, height: 60 };
const SAVE_DELAY_MS = 600;

/** The content of "window-state.json": the bounds that the window returns to when it is no longer maximized. */
export interface WindowState extends Rectangle {
  isMaximized: boolean;
}

/** Without x and y the platform places the window. */
interface RestoredBounds {
  x?: number;
  y?: number;
  width: number;
  height: number;
  isMaximized: boolean;
}

export function restoreMainWindowBounds(userDataFolder: string, displays: readonly Display[]): RestoredBounds {
  const state = readWindowState(userDataFolder);
  if (state && typeof state.x === 'number' && typeof state.y === 'number') {
    const { x, y } = state;
    // Without the large screen that it was on, the window's lower end, where one writes, would be out of reach.
    const width = Math.min(state.width, extent(displays, 'x', 'width'));
    const height = Math.min(state.height, extent(displays, 'y', 'height'));
    const isMaximized = state.isMaximized === true;
    const isAsLeft = width === state.width && height === state.height;
    return isAsLeft && isBoundsOnScreen({ x, y, width, height }, displays)
      ? { x, y, width, height, isMaximized }
      : { width, height, isMaximized };
  }

  const workArea = displays[0]?.workArea ?? DEFAULT_SIZE;
  return {
    width: Math.min(DEFAULT_SIZE.width, workArea.width),
    height: Math.min(DEFAULT_SIZE.height, workArea.height),
    isMaximized: false,
  };
}

/** From one end of all displays to the other. */
function extent(displays: readonly Display[], start: 'x' | 'y', size: 'width' | 'height'): number {
  if (displays.length === 0) return Number.POSITIVE_INFINITY;
  const areas = displays.map(({ workArea }) => workArea);
  return Math.max(...areas.map((area) => area[start] + area[size])) - Math.min(...areas.map((area) => area[start]));
}

/** What the file holds when it can be used at all. */
interface StoredState {
  x?: unknown;
  y?: unknown;
  width: number;
  height: number;
  isMaximized?: unknown;
}

export function readWindowState(userDataFolder: string): StoredState | undefined {
  try {
    const state = JSON.parse(readFileSync(stateFile(userDataFolder), 'utf8'));
    return typeof state?.width === 'number' && typeof state.height === 'number' ? state : undefined;
  } catch {
    return undefined; // no file yet, or a broken one: the defaults do
  }
}

export function isBoundsOnScreen(bounds: Rectangle, displays: readonly Display[]): boolean {
  return displays.some(({ workArea }) => {
    const right = Math.min(bounds.x + bounds.width, workArea.x + workArea.width);
    const bottom = Math.min(bounds.y + bounds.height, workArea.y + workArea.height);
    return (
      right - Math.max(bounds.x, workArea.x) >= VISIBLE_PART.width &&
      bottom - Math.max(bounds.y, workArea.y) >= VISIBLE_PART.height
    );
  });
}

/** Debounced: saves the window's state once it has come to rest, and when it closes. */
export function trackMainWindowState(window: AppWindow, userDataFolder: string): void {
  let timer: NodeJS.Timeout | undefined;

  function save(): void {
    const { x, y, width, height } = window.normalBounds;
    const state: WindowState = { x, y, width, height, isMaximized: window.isMaximized };
    try {
      mkdirSync(userDataFolder, { recursive: true });
      writeFileSync(stateFile(userDataFolder), JSON.stringify(state));
    } catch {
      // A full or read-only disk must not disturb the user: the next start uses older bounds.
    }
  }

  window.on('bounds-changed', () => {
    clearTimeout(timer);
    timer = setTimeout(save, SAVE_DELAY_MS);
  });
  window.on('close', () => {
    clearTimeout(timer);
    save();
  });
}

function stateFile(userDataFolder: string): string {
  return join(userDataFolder, 'window-state.json');
}
