import { beforeEach, expect, test, vi } from 'vitest';
import { startTestWindows } from './startTestWindows.testing';

let { windows, opened } = {} as ReturnType<typeof startTestWindows>;
beforeEach(() => {
  ({ windows, opened } = startTestWindows());
});

test('a window loads the page of its name over the bridge of its kind, and exists once at a time', () => {
  const quickAsk = windows.getOrCreate('quick-ask');
  expect(windows.getOrCreate('quick-ask')).toBe(quickAsk);
  expect(opened[0]?.options).toMatchObject({ bridge: '// popup', partition: 'quorvanel-aux' });
  expect(opened[0]?.page.mainFrame.url).toBe('quorvanel://app/index.html?window=quick-ask');

  opened[0]?.emit('closed');
  expect(windows.get('quick-ask')).toBeUndefined();
  expect(windows.getOrCreate('quick-ask')).not.toBe(quickAsk);
});

test('the main window can be made as small as the screen, with room for its title bar', () => {
  const { platform, windows, opened } = startTestWindows();
  const workArea = { x: 0, y: 0, width: 960, height: 508 };
  Object.assign(platform.screen, { displays: [{ bounds: workArea, workArea }] });
  windows.show('main');
  expect(opened[0]?.options).toMatchObject({ minWidth: 860, minHeight: 460 });
});

test('a new window appears once it has painted, and comes back however it was put away', () => {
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

test('a page hears what it was sent while it loaded, in order, and nobody hears what was sent to a missing window', () => {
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

test('a crashed page loads again by itself, unless it does nothing but crash, and whenever its window is called for', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  windows.show('main');
  const [main] = opened;
  for (let count = 0; count < 5; count++) main?.crash();
  expect(main?.page.reload).toHaveBeenCalledTimes(3);
  windows.show('main');
  expect(main?.page.reload).toHaveBeenCalledTimes(4);
});
