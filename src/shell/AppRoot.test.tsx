/*
 * Runs the start of the app in a browser against a fake host and a mocked database start, and
 * checks which screen each outcome leads to. Simple cases go through `start`, which installs the
 * host, sets the status and renders AppRoot. Tests that need the error boundary or the keyring
 * notice render App instead, and those that decide when the start finishes set up the mock
 * themselves. Host and mock have to be in place before rendering. The user store is shared between
 * the tests, so its sign-in state is reset before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { LegacyClaimAssessment } from '../../common/bridge/bridgeTypes';
import '../theme/global.css';
import { encryptedSessionStorage } from '../foundation/account/encryptedSessionStorage';
import { DESKTOP_RELAUNCH_BLOCKED_EVENT, useUserStore } from '../foundation/account/userStore';
import { installFakeHost } from '../foundation/device/installFakeHost.testing';
import { showToast } from '../foundation/toastStore';
import { accessibilityFaults } from '../kit/accessibilityFaults';
import { initDatabaseSync, type StartupStatus } from '../mirror/initDatabaseSync';
import { App } from './App';
import { AppRoot } from './AppRoot';

// Vitest hoists this call above the imports, so AppRoot already receives the mocked module. Each
// test chooses the result of the start before it renders.
vi.mock('../mirror/initDatabaseSync');
// The accounts of these tests have no session, which the watcher would treat as a sign-out.
vi.mock('./desktopLink/useAccountTransitionWatcher', () => ({ useAccountTransitionWatcher: () => {} }));

/**
 * Wraps a value in the reply format for a successful database call. `as const` keeps the type of
 * `success` at the literal true.
 */
const data = <Value,>(value: Value) => ({ success: true as const, data: value });

beforeEach(() => {
  useUserStore.setState({ isAuthenticated: false, currentUser: null });
  // Several tests provoke failures that the app logs, which would clutter the output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

async function start(status: StartupStatus, answers?: Parameters<typeof installFakeHost>[0]) {
  const host = installFakeHost(answers);
  vi.mocked(initDatabaseSync).mockResolvedValue(status);
  return { host, screen: await render(<AppRoot />) };
}

/**
 * The claim dialog names the account by this email, and a test below looks for it there.
 */
const signIn = () =>
  useUserStore.setState({ isAuthenticated: true, currentUser: { id: 'u1', email: 'mara@example.com' } as never });

test('a refused restart stays on screen, even if the start finishes afterwards', async () => {
  installFakeHost();
  // The promise stays open until the test calls this, so the restart can be refused while the app
  // is still loading.
  let finishStart = (_status: StartupStatus) => {};
  vi.mocked(initDatabaseSync).mockReturnValue(new Promise((resolve) => (finishStart = resolve)));
  const screen = await render(<AppRoot />);
  await expect.element(screen.getByRole('status', { name: 'Loading Quorvanel…' })).toBeInTheDocument();
  window.dispatchEvent(new Event(DESKTOP_RELAUNCH_BLOCKED_EVENT));
  await expect.element(screen.getByRole('heading')).toHaveTextContent('Quorvanel stopped a restart loop');
  finishStart('ready');
  // Leaves a frame for the late "ready" to be drawn. Without the wait, the next check could pass
  // merely because nothing had changed yet.
  await new Promise(requestAnimationFrame);
  await expect.element(screen.getByRole('heading')).toHaveTextContent('Quorvanel stopped a restart loop');
  expect(await accessibilityFaults()).toEqual([]);
});

// The first promise never settles, which keeps the app on the loading screen. The second resolves
// while nobody is signed in, which leads to the sign-in screen.
test.each<{ place: string; start: Promise<StartupStatus> }>([
  { place: 'start', start: new Promise(() => {}) },
  { place: 'sign-in', start: Promise.resolve('ready') },
])('the $place screen explains a question about the keyring until it is answered', async ({ start }) => {
  // Replaced as soon as the host receives the write. Calling it then completes that write, as if
  // the user had answered the question.
  let answer = () => {};
  installFakeHost({
    'auth-storage:set': () => new Promise((resolve) => (answer = () => resolve({ success: true }))),
    'auth-storage:get': () => ({ success: true, value: null }),
  });
  vi.mocked(initDatabaseSync).mockReturnValue(start);
  const screen = await render(<App />);
  const stored = encryptedSessionStorage.setItem('sb-127-auth-token', 'session');
  const explanation = screen.getByText('Your system may now ask for a keyring password.');
  await expect.element(explanation).toBeVisible();
  // This read is answered at once while the write is still waiting. The explanation has to stay,
  // so one finished request must not hide it for another.
  await encryptedSessionStorage.getItem('sb-127-auth-token-code-verifier');
  await expect.element(explanation).toBeVisible();
  answer();
  await stored;
  await expect.element(explanation).not.toBeInTheDocument();
});

test('a failed start and a failed restart show a recovery screen', async () => {
  const { host, screen } = await start('configuration-invalid', {
    'desktop-profile:relaunch': () => ({ success: false, error: 'refused' }),
  });
  await expect.element(screen.getByRole('heading')).toHaveTextContent('Desktop connection is not configured');
  await screen.getByRole('button', { name: 'Restart and try again' }).click();
  await expect.element(screen.getByRole('heading')).toHaveTextContent('Quorvanel couldn’t finish starting');
  // One click asks the host once; the refusal doesn't set off further attempts.
  expect(host.sent('desktop-profile:relaunch')).toHaveLength(1);
  await screen.unmount();

  // The same screen reached another way: the start itself rejects, whereas above it was the
  // relaunch that the host refused.
  vi.mocked(initDatabaseSync).mockRejectedValue(new Error('no bridge'));
  const broken = await render(<AppRoot />);
  await expect.element(broken.getByRole('heading')).toHaveTextContent('Quorvanel couldn’t finish starting');
});

test('a failed sign-out is also reported on a recovery screen', async () => {
  const { screen } = await start('profile-read-only');
  // The replaced `logout` only shows a toast, so the test proves that a recovery screen displays
  // toasts without the shell. The long duration keeps the toast from closing before the check.
  useUserStore.setState({ logout: async () => showToast('Try signing out again', 'error', { durationMs: 60_000 }) });
  await screen.getByRole('button', { name: 'Sign out' }).click();
  await expect.element(screen.getByText('Try signing out again')).toBeVisible();
});

test('a rendering error shows a button to try again instead of an empty window', async () => {
  installFakeHost();
  // With this status AppRoot shows the claim screen, which reads the user's email while rendering.
  // The getter below throws at that point.
  vi.mocked(initDatabaseSync).mockResolvedValue('legacy-profile-unreadable');
  const currentUser = { id: 'u1', email: null as never };
  const broken = {
    ...currentUser,
    get email() {
      throw new Error('Cannot be drawn');
    },
  };
  useUserStore.setState({ isAuthenticated: true, currentUser: broken as never });
  const screen = await render(<App />);
  await expect.element(screen.getByText('Something went wrong. Please try again.')).toBeVisible();
  // The cause has to go before the click, because Retry renders the same content again. A null
  // email is fine there: the screen falls back to a general text for the account.
  useUserStore.setState({ currentUser: currentUser as never });
  await screen.getByRole('button', { name: 'Retry' }).click();
  await expect.element(screen.getByRole('heading')).toBeVisible();
});

test('an old profile of unknown origin is bound only after a warning, and inspected again if that fails', async () => {
  signIn();
  // Handed out in this order by `shift`: the first inspection finds an unverified profile, and the
  // one after the failed claim finds it blocked.
  const assessments: LegacyClaimAssessment[] = [
    { status: 'unverified', evidence: null, requiresSecondConfirmation: true },
    { status: 'blocked', reason: 'bound-to-other-account', requiresSecondConfirmation: false },
  ];
  const { host, screen } = await start('legacy-profile-recovery', {
    'db:local-profile:inspect-legacy-claim': () => data(assessments.shift()),
    'db:local-profile:claim-legacy': () => data(false),
  });
  await screen.getByRole('button', { name: 'Review ownership' }).click();
  await expect.element(screen.getByRole('dialog')).toHaveTextContent(/Bind them to mara@example.com only if/);
  await screen.getByRole('button', { name: 'Yes, bind this profile' }).click();

  // Comparing the whole list also proves that the claim was sent just once, after the second
  // confirmation.
  expect(host.sent('db:local-profile:claim-legacy')).toEqual(['manual-unverified']);
  await expect.element(screen.getByRole('alert')).toHaveTextContent(/^The profile was not claimed/);
  await expect.element(screen.getByRole('heading')).toHaveTextContent('An older local profile needs your choice');
  await expect.element(screen.getByRole('button', { name: 'Create a separate profile' })).toBeEnabled();
  // The second assessment is "blocked", so claiming is no longer on offer.
  await expect.element(screen.getByRole('button', { name: 'Review ownership' })).not.toBeInTheDocument();
});

test('a stable start is reported to the host only once the workspace is open', async () => {
  const { host, screen } = await start('ready', { 'db:local-profile:authorize': () => data(true) });
  await expect.element(screen.getByRole('heading', { name: 'Sign In', exact: true })).toBeVisible();
  // The database is ready here, but the sign-in screen doesn't count as a stable start.
  expect(host.sent('desktop-profile:acknowledge-ready')).toHaveLength(0);
  signIn();
  // The report leaves in an animation frame after the shell has opened, so it can't be expected at
  // once.
  await vi.waitFor(() => expect(host.sent('desktop-profile:acknowledge-ready')).toHaveLength(1));
});
