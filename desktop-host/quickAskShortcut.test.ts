/*
 * Checks when the shortcut is registered and what the pages are told about it, over several starts
 * of the app. The desktop is simulated by two values: whether it asks the user, and what it
 * answers to a registration. The user's choice passes from one host to the next only through files
 * in the data folder, so hosts that share a folder act as successive starts.
 */
import { expect, test, vi } from 'vitest';
import { createTestChannels } from './createTestChannels.testing';
import { createTestFolder } from './database/openTestProfile.testing';
import type { PlatformApp, ShortcutAnswer } from './platform/platform';
import { registerQuickAskShortcut } from './quickAskShortcut';

const AGREED = { keys: 'Ctrl+Alt+Space' };
const REFUSED = { keys: null, isRefused: true };
/**
 * Never settles, like a question that is still open when the app quits.
 */
const UNANSWERED = new Promise<never>(() => {});

/** Starts the host of one process. A second one with the same folder simulates the next start. */
async function startHost(userDataFolder: string, answer: ShortcutAnswer | Promise<never>, asksUser = true) {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const channels = createTestChannels();
  const registerShortcut = vi.fn(async () => answer);
  registerQuickAskShortcut({
    channels,
    windows: channels.windows,
    platform: {
      app: { userDataFolder } as PlatformApp,
      asksForShortcuts: async () => asksUser,
      registerShortcut,
    },
    getName: () => 'Quick Ask',
    toggleQuickAsk() {},
    onKeysChange() {},
  }).start();
  // `start` returns before its asynchronous work is done. This wait lets a registration made at
  // the start finish before the test looks.
  await new Promise(setImmediate);
  return { ...channels, registerShortcut };
}

test('a desktop that does not ask the user registers the shortcut at once', async () => {
  const { call } = await startHost(createTestFolder(), AGREED, false);
  expect(await call('quick-ask:get-keys')).toEqual({ ...AGREED, canAsk: false });
});

test('the user gets the shortcut even if their answer cannot be stored', async () => {
  // Nothing can be created below this path, because it isn't a folder, so storing the answer
  // fails.
  const { call } = await startHost('/dev/full', AGREED);
  await call('quick-ask:ask-for-keys');
  expect(await call('quick-ask:get-keys')).toEqual({ ...AGREED, canAsk: false });
});

test.each([
  { choice: 'agreed', answer: AGREED, isRegisteredNextTime: true },
  { choice: 'refused', answer: REFUSED, isRegisteredNextTime: false },
  { choice: 'not answered', answer: UNANSWERED, isRegisteredNextTime: false },
])('a user who has $choice is not asked again, except at their request', async ({ answer, isRegisteredNextTime }) => {
  const folder = createTestFolder();
  const first = await startHost(folder, answer);
  expect(first.registerShortcut).not.toHaveBeenCalled();
  expect(await first.call('quick-ask:get-keys')).toEqual({ keys: null, canAsk: true });
  // Not awaited, because without an answer the call would never resolve. The second offer must not
  // cause a second question.
  void first.call('quick-ask:offer-keys');
  void first.call('quick-ask:offer-keys');
  await vi.waitFor(() => expect(first.registerShortcut).toHaveBeenCalledOnce());

  await startHost(folder, AGREED, false); // on another desktop
  const next = await startHost(folder, AGREED);
  await next.call('quick-ask:offer-keys');
  expect(next.registerShortcut).toHaveBeenCalledTimes(isRegisteredNextTime ? 1 : 0);
  // An explicit request ignores the stored refusal. If the start has already registered the keys,
  // it does nothing, so the total is one in all three cases.
  await next.call('quick-ask:ask-for-keys');
  expect(next.registerShortcut).toHaveBeenCalledOnce();
  expect(await next.call('quick-ask:get-keys')).toEqual({ ...AGREED, canAsk: false });
});
