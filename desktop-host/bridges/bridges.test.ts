import { describe, expect, test, vi } from 'vitest';
import type { HostChannels } from './hostChannels';
import { createMainWindowBridge } from './mainWindowBridge';
import { createPopupBridge } from './popupBridge';

const MEGABYTE = 1024 * 1024;

function createHost() {
  return {
    platform: 'linux',
    invoke: vi.fn().mockResolvedValue({ success: true }),
    send: vi.fn(),
    on: vi.fn(() => () => {}),
  } satisfies HostChannels;
}

describe('the main window', () => {
  test('passes listed channels on with their arguments and refuses the others before the host sees them', async () => {
    const host = createHost();
    const bridge = createMainWindowBridge(host);

    await bridge.invoke('db:messages:list', 'c1', 20);
    expect(host.invoke).toHaveBeenCalledExactlyOnceWith('db:messages:list', 'c1', 20);

    await expect(bridge.invoke('screenshot:selection')).rejects.toThrow(
      'IPC channel "screenshot:selection" is not allowed',
    );
    // An object that is another channel each time it is read.
    const shifty = { toString: () => 'app:get-version', toJSON: () => 'screenshot:selection' };
    await expect(bridge.invoke(shifty as unknown as string)).rejects.toThrow('is not allowed');
    await expect(bridge.invoke('constructor')).rejects.toThrow('is not allowed');
    bridge.send('desktop-zibbo:drag-end');
    expect(host.invoke).toHaveBeenCalledOnce();
    expect(host.send).not.toHaveBeenCalled();
  });

  test('answers an unlisted subscription with a function that does nothing', () => {
    const host = createHost();
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    createMainWindowBridge(host).on('screenshot:ready', () => {})();
    expect(host.on).not.toHaveBeenCalled();
    expect(warn).toHaveBeenCalledWith(expect.stringContaining('"screenshot:ready" is not allowed for listening'));
  });

  test('sends a payload of exactly the limit and refuses one byte more', async () => {
    const host = createHost();
    const bridge = createMainWindowBridge(host);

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
    expect(host.invoke).toHaveBeenCalledOnce();
  });
});

test('the popups reach only their own channels', async () => {
  const host = createHost();
  const bridge = createPopupBridge(host);
  await bridge.invoke('quick-ask:hide');
  await expect(bridge.invoke('db:messages:list')).rejects.toThrow(
    'IPC channel "db:messages:list" is not available to auxiliary windows',
  );
  bridge.on('desktop-update:open', () => {})();
  bridge.send('quick-ask:hide');
  expect(host.invoke).toHaveBeenCalledOnce();
  expect(host.on).not.toHaveBeenCalled();
  expect(host.send).not.toHaveBeenCalled();
});
