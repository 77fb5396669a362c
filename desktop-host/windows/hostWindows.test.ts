import { beforeEach, expect, test, vi } from 'vitest';
import { startTestWindows } from './startTestWindows.testing';
import { readWindowState } from './windowState';

let { windows, opened } = {} as ReturnType<typeof startTestWindows>;
beforeEach(() => {
  ({ windows, opened } = startTestWindows());
});

test('a window loads the page and the bridge for its name, and exists only once', () => {
  const quickAsk = windows.getOrCreate('quick-ask');
  expect(windows.getOrCreate('quick-ask')).toBe(quickAsk);
  expect(opened[0]?.options).toMatchObject({ bridge: '// popup', partition: 'quorvanel-aux' });
  expect(opened[0]?.page.mainFrame.url).toBe('quorvanel://app/index.html?window=quick-ask');

  opened[0]?.emit('closed');
  expect(windows.get('quick-ask')).toBeUndefined();
  expect(windows.getOrCreate('quick-ask')).not.toBe(quickAsk);
});

test('the minimum size of the main window fits a small screen with its title bar', () => {
  const { platform, windows, opened } = startTestWindows();
  const workArea = { x: 0, y: 0, width: 960, height: 508 };
  Object.assign(platform.screen, { displays: [{ bounds: workArea, workArea }] });
  windows.show('main');
  expect(opened[0]?.options).toMatchObject({ minWidth: 860, minHeight: 460 });
});

test('the main window saves its place when it closes', () => {
  const { platform, windows, opened } = startTestWindows();
  windows.show('main');
  const normalBounds = { x: 20, y: 30, width: 900, height: 600 };
  Object.assign(opened[0] ?? {}, { bounds: normalBounds, normalBounds });
  opened[0]?.emit('close');
  expect(readWindowState(platform.app.userDataFolder)).toMatchObject(normalBounds);
});

test('a new window appears after its first paint, and `show` restores a minimized and faded one', () => {
  windows.show('main');
  const [main] = opened;
  expect(main?.show).not.toHaveBeenCalled();
  main?.emit('first-paint');
  expect(main?.show).toHaveBeenCalledOnce();

  Object.assign(main ?? {}, { isMinimized: true, isFaded: true });
  windows.show('main');
  expect(opened).toHaveLength(1);
  expect(main).toMatchObject({ isMinimized: false, isFaded: false });
  expect(main?.show).toHaveBeenCalledTimes(2);
});

test('events sent while a page loads arrive in order, and those for a missing window are dropped', () => {
  windows.send('main', 'desktop-zibbo:open-settings');
  windows.getOrCreate('main');
  const page = opened[0]?.page;
  windows.send('main', 'desktop-zibbo:size-changed', 200);
  page?.emit('navigation-started', '');
  windows.send('main', 'desktop-zibbo:size-changed', 240);
  expect(page?.send).not.toHaveBeenCalled();
  page?.emit('loaded');
  windows.send('main', 'desktop-zibbo:enabled-changed', true);
  expect(page?.send.mock.calls).toEqual([
    ['desktop-zibbo:size-changed', 200],
    ['desktop-zibbo:size-changed', 240],
    ['desktop-zibbo:enabled-changed', true],
  ]);
});

test('a crashed page reloads automatically up to three times, and whenever its window is shown', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  windows.show('main');
  const [main] = opened;
  for (let count = 0; count < 5; count++) main?.crash();
  expect(main?.page.reload).toHaveBeenCalledTimes(3);
  windows.show('main');
  expect(main?.page.reload).toHaveBeenCalledTimes(4);
});
