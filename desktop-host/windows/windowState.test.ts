import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AppWindow, Display } from '../platform/platform';
import { restoreMainWindowBounds, trackMainWindowState } from './windowState';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'window-state-'));
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true, force: true });
});

const stateFile = () => join(folder, 'window-state.json');
const createDisplay = (x: number, width: number, height: number) =>
  ({ workArea: { x, y: 30, width, height } }) as Display;
const laptop = createDisplay(0, 1280, 770);
const beside = createDisplay(1280, 1920, 1050);

test.each([
  ['no file', undefined, { width: 1032, height: 722, isMaximized: false }],
  ['an invalid file', '{"x":1', { width: 1032, height: 722, isMaximized: false }],
  ['null', 'null', { width: 1032, height: 722, isMaximized: false }],
  ['a file without a position', '{"width":900,"height":600}', { width: 1032, height: 722, isMaximized: false }],
  [
    'a position on the second display',
    '{"x":1500,"y":40,"width":900,"height":600,"isMaximized":true}',
    { x: 1500, y: 40, width: 900, height: 600, isMaximized: true },
  ],
  [
    'a position on a disconnected display',
    '{"x":4000,"y":40,"width":900,"height":600,"isMaximized":"true"}',
    { width: 900, height: 600, isMaximized: false },
  ],
  [
    'a size from a larger, disconnected display',
    '{"x":0,"y":0,"width":3500,"height":1400,"isMaximized":false}',
    { width: 3200, height: 1050, isMaximized: false },
  ],
  // At least 160 × 60 pixels of the window must be visible.
  [
    'a visible corner that is just large enough',
    '{"x":-740,"y":-510,"width":900,"height":600,"isMaximized":false}',
    { x: -740, y: -510, width: 900, height: 600, isMaximized: false },
  ],
  [
    'a visible corner that is just too small',
    '{"x":-741,"y":-510,"width":900,"height":600,"isMaximized":false}',
    { width: 900, height: 600, isMaximized: false },
  ],
])('restores from %s', (_case, content, expected) => {
  if (content) writeFileSync(stateFile(), content);
  expect(restoreMainWindowBounds(folder, [laptop, beside])).toEqual(expected);
});

function trackWindow() {
  const listeners: Record<string, () => void> = {};
  const window = {
    normalBounds: { x: 0, y: 40, width: 900, height: 600 },
    bounds: { x: 0, y: 40, width: 1600, height: 960 },
    isMinimized: false,
    isMaximized: false,
    isFullScreen: false,
    on: (name: string, listener: () => void) => {
      listeners[name] = listener;
    },
  };
  trackMainWindowState(window as unknown as AppWindow, folder, false);
  return { window, change: () => listeners['bounds-changed']?.(), close: () => listeners.close?.() };
}

test('saves once after the last of many moves, and immediately when the window closes', () => {
  vi.useFakeTimers();
  const { window, change, close } = trackWindow();
  const savedX = () => JSON.parse(readFileSync(stateFile(), 'utf8')).x;

  for (let x = 1; x <= 10; x += 1) {
    window.normalBounds.x = x;
    change();
    vi.advanceTimersByTime(599);
  }
  expect(savedX).toThrow('ENOENT');
  vi.advanceTimersByTime(1);
  expect(savedX()).toBe(10);

  window.normalBounds.x = 20;
  change();
  close();
  expect(savedX()).toBe(20);
  rmSync(stateFile());
  vi.runAllTimers();
  expect(savedX).toThrow('ENOENT');
});

test.each(['isMinimized', 'isFullScreen'] as const)(
  'saves whether a window with %s is maximized otherwise',
  (state) => {
    const { window, change, close } = trackWindow();
    for (const isMaximized of [true, false]) {
      Object.assign(window, { isMaximized, [state]: false });
      change();
      Object.assign(window, { isMaximized: false, [state]: true });
      change();
      close();
      expect(restoreMainWindowBounds(folder, [laptop]).isMaximized).toBe(isMaximized);
    }
  },
);

test.each([
  ['another', { x: 1600, y: 0, width: 1600, height: 1000 }, { x: 1950, y: 200 }],
  ['a smaller', { x: 1600, y: 0, width: 800, height: 480 }, { x: 1600, y: 0 }],
])('a maximized window that was moved to %s display reopens there', (_display, area, position) => {
  const { window, change, close } = trackWindow();
  Object.assign(window, { isMaximized: true, bounds: area });
  change();
  close();
  const displays = [laptop, createDisplay(area.x, area.width, area.height)];
  expect(restoreMainWindowBounds(folder, displays)).toMatchObject({ ...position, isMaximized: true });
});
