/*
 * This test swaps the stored session of a running app for that of another account and checks which
 * profile the page can reach. It talks to the host through the bridge, as a script in the page
 * would. Access has to close as soon as the session changes, and the other account gets an empty
 * profile of its own after the relaunch. The steps depend on each other, as each answer follows
 * from the calls before it.
 */
import { existsSync } from 'node:fs';
import { expect, test } from 'vitest';
import type { MainWindowCalls } from '../common/bridge/bridgeTypes';
import { closePageBy, openSession, startApp } from './app';

/**
 * The bridge's own types tie arguments to a channel. This looser type lets one helper pass any of
 * them on.
 */
type UntypedBridge = { invoke(...call: unknown[]): unknown };

const AUTHORIZE = 'db:local-profile:authorize';
const LIST = 'db:conversations:list';

test('a page with the session of another account gets its profile after a restart, never the open one', async () => {
  const app = await startApp({ signedInAs: 'mara@example.com' });
  await app.page.getByRole('button', { name: 'mara' }).waitFor();
  const invoke = (...args: [channel: keyof MainWindowCalls, ...unknown[]]) =>
    app.page.evaluate((call) => (window.desktopBridge as UntypedBridge | undefined)?.invoke(...call), args);
  const refused = (error: string) => ({ success: false, error: expect.stringContaining(error) });
  await invoke('db:conversations:create', { id: 'c', title: 'Plans of Mara' });

  const session = await openSession(app.cloud, 'ben@example.com');
  expect(await invoke(AUTHORIZE, session.user.id)).toEqual(refused('does not match the expected account'));
  // The refusal above must not cost the page the access that it already has for its own account.
  expect(await invoke(AUTHORIZE, app.cloud.account('mara@example.com').id)).toEqual({ success: true, data: true });

  // From here on, the stored session and the open profile belong to different accounts. Neither
  // may be used: the list is refused, and so is the new account until the restart.
  expect(await invoke('auth-storage:set', 'sb-127-auth-token', JSON.stringify(session))).toEqual({ success: true });
  expect(await invoke(LIST)).toEqual(refused('has not been authorized'));
  expect(await invoke(AUTHORIZE, session.user.id)).toEqual(refused('session is required'));

  const copied = await app.page.evaluate(() =>
    window.desktopBridge?.copyFileToClipboard(new Uint8Array(1), 'mara.txt', 'text/plain'),
  );
  const copyOfMara = (copied?.success && copied.tempPath) || '';
  // The file has to exist now, or its absence after the relaunch would prove nothing.
  expect(existsSync(copyOfMara)).toBe(true);

  await closePageBy(invoke('desktop-profile:relaunch', { reason: 'auth-transition' }));
  await app.relaunched();
  expect(existsSync(copyOfMara)).toBe(false);
  await app.page.getByRole('button', { name: 'ben' }).waitFor();
  // The conversation created above belongs to the first account, so an empty list shows that the
  // profiles are separate.
  expect(await invoke(LIST)).toEqual({ success: true, data: [] });
  expect(app.output()).not.toContain(session.access_token);
});
