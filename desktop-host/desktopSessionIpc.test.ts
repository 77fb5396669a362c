/*
 * Calls the handler of the session channel directly, with a real lease guard and a fake main
 * window. The tests follow a grant from its start to its end, and then send snapshots and senders
 * that must be refused.
 */
import { expect, test } from 'vitest';
import { registerDesktopSessionIpc } from './desktopSessionIpc';
import { createMainWindowLeaseGuard } from './mainWindowLease';
import type { AppWindow, ChannelCall, ChannelHandler } from './platform/platform';

const page = { id: 1, isDestroyed: false, mainFrame: { parent: null, url: 'quorvanel://app/index.html' } };
const mainWindow = { isDestroyed: false, page } as AppWindow;
const call = { page, frame: page.mainFrame } as ChannelCall;

const model = { id: 'm', displayName: 'M', provider: 'p' };
const signedIn = {
  authenticated: true,
  catalog: [model],
  pinnedModelIds: [],
  availableApiModelIds: [],
  currentModelId: 'm',
};

function createHost() {
  const mainLease = createMainWindowLeaseGuard(() => page.id);
  // Replaced by the handler that the registration passes to `handle`, so that `update` can call it
  // without a real channel.
  let update: ChannelHandler = () => undefined;
  const ipc = {
    handle(_channel: string, handler: ChannelHandler) {
      update = handler;
    },
  };
  registerDesktopSessionIpc({ ipc, mainLease, getMainWindow: () => mainWindow });
  return { mainLease, update: (snapshot: unknown, from = call) => update(from, snapshot) };
}

test('the word that nobody is signed in ends the grant of the page', () => {
  const { mainLease, update } = createHost();
  // A valid snapshot isn't enough: the page needs a grant before it may say that somebody is
  // signed in.
  expect(() => update(signedIn)).toThrow('has not been authorized');
  mainLease.setAuthorized(mainLease.captureMainLease(page.id), true);
  expect(update(signedIn)).toEqual({ success: true });

  // The wrong catalog doesn't matter, because nothing but the flag is checked when it is false.
  expect(update({ authenticated: false, catalog: 'whatever' })).toEqual({ success: true });
  expect(() => mainLease.assertAuthorized(page.id)).toThrow('has not been authorized');
});

// Each snapshot has one fault. The limits are exceeded by one: 501 models where 500 are allowed,
// and 129 characters where a provider may have 128.
test.each([
  ['no object', null],
  ['no flag', { ...signedIn, authenticated: 'yes' }],
  ['too many models', { ...signedIn, catalog: Array(501).fill(model) }],
  ['a long provider name', { ...signedIn, catalog: [{ ...model, provider: 'p'.repeat(129) }] }],
])('a snapshot with %s is refused', (_fault, snapshot) => {
  // No grant is needed to get this error, because the snapshot is checked before the grant.
  expect(() => createHost().update(snapshot)).toThrow('Invalid Desktop auxiliary session snapshot');
});

test('another window is refused', () => {
  // The copied page is another object with another id, so it isn't the page of the main window.
  const other = { ...call, page: { ...page, id: 2 } } as ChannelCall;
  expect(() => createHost().update(signedIn, other)).toThrow('Only the main Quorvanel window');
});
