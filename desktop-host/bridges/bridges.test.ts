import { describe, expect, test, vi } from 'vitest';
import type { BridgeLink } from '../platform/platform';
import { answerMenuKeys } from './answerMenuKeys';
import { createMainWindowBridge } from './mainWindowBridge';
import { createPopupBridge } from './popupBridge';

const MEGABYTE = 1024 * 1024;

function createLink() {
  return {
    invoke: vi.fn().mockResolvedValue({ success: true }),
    send: vi.fn(),
    on: vi.fn(() => () => {}),
  } satisfies BridgeLink;
}

describe('the main window', () => {
  test('forwards listed channels with their arguments, and rejects all others', async () => {
    const link = createLink();
    const bridge = createMainWindowBridge(link);

    await bridge.invoke('db:sync-log:unsynced-prefix', 'chat.', 20);
    expect(link.invoke).toHaveBeenCalledExactlyOnceWith('db:sync-log:unsynced-prefix', 'chat.', 20);

    // @ts-expect-error: the types refuse it as well, but the page's scripts have none.
    await expect(bridge.invoke('screenshot:selection')).rejects.toThrow(
      'IPC channel "screenshot:selection" is not allowed',
    );
    // An object that names another channel each time it is read.
    const shifty = { toString: () => 'app:get-version', toJSON: () => 'screenshot:selection' };
    await expect(bridge.invoke(shifty as unknown as 'app:get-version')).rejects.toThrow('is not allowed');
    // @ts-expect-error: as above
    await expect(bridge.invoke('constructor')).rejects.toThrow('is not allowed');
    bridge.send('desktop-zibbo:drag-end');
    expect(link.invoke).toHaveBeenCalledOnce();
    expect(link.send).not.toHaveBeenCalled();
  });

  test('returns a function that does nothing for an unlisted event', () => {
    const link = createLink();
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    // @ts-expect-error: as above
    createMainWindowBridge(link).on('screenshot:ready', () => {})();
    expect(link.on).not.toHaveBeenCalled();
    expect(warn).toHaveBeenCalledWith(expect.stringContaining('"screenshot:ready" is not allowed for listening'));
  });

  test('sends a payload of exactly the limit and refuses one byte more', async () => {
    const link = createLink();
    const bridge = createMainWindowBridge(link);

    expect(await bridge.copyImageToClipboard(new Uint8Array(50 * MEGABYTE))).toEqual({ success: true });
    expect(await bridge.copyImageToClipboard(new Uint8Array(50 * MEGABYTE + 1))).toEqual({
      success: false,
      error: 'Temporary file exceeds the 50 MB limit',
    });
    // 13 million characters, but two bytes each.
    expect(await bridge.savePdf('é'.repeat(13.5 * MEGABYTE), 'chat.pdf')).toEqual({
      success: false,
      error: 'Generated document exceeds the 25 MB limit',
    });
    expect(link.invoke).toHaveBeenCalledOnce();
  });
});

test.each([
  { keyboard: 'a French', key: 'q', code: 'KeyA', sends: [['app:quit']] },
  { keyboard: 'a Russian', key: 'й', code: 'KeyQ', sends: [['app:quit']] },
  { keyboard: 'a Greek', key: 'ω', code: 'KeyV', sends: [] },
])('Ctrl and a letter on $keyboard keyboard send $sends', async ({ key, code, sends }) => {
  const link = createLink();
  const listen = vi.fn();
  vi.stubGlobal('addEventListener', listen);
  answerMenuKeys(link);
  listen.mock.lastCall?.[1]({ key, code, ctrlKey: true, isTrusted: true });
  await new Promise((resolve) => setTimeout(resolve)); // the page could still use the keys itself
  expect(link.send.mock.calls).toEqual(sends);
});

test('the popups can use only their own channels', async () => {
  const link = createLink();
  const bridge = createPopupBridge(link);
  await bridge.invoke('quick-ask:hide');
  await expect(bridge.invoke('db:projects:list')).rejects.toThrow(
    'IPC channel "db:projects:list" is not available to auxiliary windows',
  );
  bridge.on('desktop-update:open', () => {})();
  bridge.send('quick-ask:hide');
  expect(link.invoke).toHaveBeenCalledOnce();
  expect(link.on).not.toHaveBeenCalled();
  expect(link.send).not.toHaveBeenCalled();
});
