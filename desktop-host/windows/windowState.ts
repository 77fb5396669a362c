import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { AppWindow, Display, Rectangle } from '../platform/platform';

const DEFAULT_SIZE = { width: 1032, height: 878 };
/** Higher than the title bar and borders of any desktop, which are added to the size of a window. */
export const FRAME_HEIGHT = 48;
/** A stored position is restored only if at least this part of the window is on a display. */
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
    // Otherwise the composer at the bottom of the window could be out of reach after a large screen was disconnected.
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
    height: Math.min(DEFAULT_SIZE.height, workArea.height - FRAME_HEIGHT),
    isMaximized: false,
  };
}

/** Returns the distance between the outermost edges of all displays along one axis. */
function extent(displays: readonly Display[], start: 'x' | 'y', size: 'width' | 'height'): number {
  if (displays.length === 0) return Number.POSITIVE_INFINITY;
  const areas = displays.map(({ workArea }) => workArea);
  return Math.max(...areas.map((area) => area[start] + area[size])) - Math.min(...areas.map((area) => area[start]));
}

/** The content of a usable file. Only the types of `width` and `height` have been checked. */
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
    return undefined; // no file yet, or an invalid one: the defaults are used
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

/**
 * Debounced: saves the window's state once it has stopped changing, and immediately when it closes. `isMaximized` is
 * how the window will first appear.
 */
export function trackMainWindowState(window: AppWindow, userDataFolder: string, isMaximized: boolean): void {
  let timer: NodeJS.Timeout | undefined;

  function save(): void {
    const state: WindowState = { ...onSameDisplay(window.normalBounds, window.bounds), isMaximized };
    try {
      mkdirSync(userDataFolder, { recursive: true });
      writeFileSync(stateFile(userDataFolder), JSON.stringify(state));
    } catch {
      // Not reported if the disk is full or read-only: the next start uses older bounds.
    }
  }

  window.on('bounds-changed', () => {
    // A minimized or full-screen window returns to its state from before.
    if (!window.isMinimized && !window.isFullScreen) isMaximized = window.isMaximized;
    clearTimeout(timer);
    timer = setTimeout(save, SAVE_DELAY_MS);
  });
  window.on('close', () => {
    clearTimeout(timer);
    save();
  });
}

/**
 * Moves the normal bounds to the middle of the current ones if they are elsewhere. A maximized window that was moved to
 * another display would otherwise reopen on the previous one.
 */
function onSameDisplay({ x, y, width, height }: Rectangle, current: Rectangle): Rectangle {
  const [middleX, middleY] = [x + width / 2 - current.x, y + height / 2 - current.y];
  const isThere = middleX >= 0 && middleX <= current.width && middleY >= 0 && middleY <= current.height;
  if (isThere) return { x, y, width, height };
  // On a smaller display, the title bar must stay within reach.
  return {
    x: Math.round(current.x + Math.max(0, current.width - width) / 2),
    y: Math.round(current.y + Math.max(0, current.height - height) / 2),
    width,
    height,
  };
}

function stateFile(userDataFolder: string): string {
  return join(userDataFolder, 'window-state.json');
}
