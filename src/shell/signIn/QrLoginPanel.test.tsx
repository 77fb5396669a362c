/*
 * Runs the real panel, hook and polling loop in a browser, and replaces only the network, the
 * adoption of the session and the store's `login`. Each test plays the server: it answers the
 * oldest open poll, then checks what the panel shows or which session is polled next.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useUserStore } from '../../foundation/account/userStore';
import { adoptQrLoginSession } from '../../mirror/authSession';
import { installFakeQrCloud } from './fakeQrCloud.testing';
import { QrLoginPanel } from './QrLoginPanel';

vi.mock('../../mirror/authSession');

const USER = { id: 'u1', display_name: 'Mara', email: 'mara@example.com', avatar_url: null };
const APPROVED = { status: 'approved', session: { access_token: 'a', refresh_token: 'r' } };
const login = vi.fn();

let cloud: ReturnType<typeof installFakeQrCloud>;
beforeEach(() => {
  cloud = installFakeQrCloud();
  vi.mocked(adoptQrLoginSession).mockReset().mockResolvedValue(USER);
  useUserStore.setState({ login: login.mockReset() });
});

test('follows the phone from the scan to the sign-in, even if the connection drops', async () => {
  const screen = await render(<QrLoginPanel size={152} />);
  await cloud.answer({ status: 'scanned' });
  await expect.element(screen.getByText('Scanned — confirm on your phone')).toBeVisible();
  await cloud.dropConnection();
  // "pending" must not undo the scan: the loop reports only "scanned" and otherwise keeps polling.
  await cloud.answer({ status: 'pending' });
  await expect.element(screen.getByText('Scanned — confirm on your phone')).toBeVisible();
  await cloud.answer(APPROVED);
  await expect.element(screen.getByText('Signing you in…')).toBeVisible();
  await vi.waitFor(() => expect(login).toHaveBeenCalledExactlyOnceWith(USER));
});

test('an expired code is replaced after a click, or automatically', async () => {
  const screen = await render(<QrLoginPanel size={152} />);
  // An approval without a session counts as an ended session, so the code expires.
  await cloud.answer({ status: 'approved' });
  await screen.getByRole('button', { name: 'Code expired' }).click();
  expect((await cloud.nextPoll()).id).toBe(cloud.sessions[1]);
  await screen.unmount();

  await render(<QrLoginPanel size={152} autoRefresh />);
  await cloud.answer({ status: 'expired' });
  // The first panel used sessions 0 and 1. This one started with 2 and replaced it with 3.
  expect((await cloud.nextPoll()).id).toBe(cloud.sessions[3]);
});

test('leaving the screen cancels the sign-in', async () => {
  let finishAdoption = (_user: typeof USER) => {};
  vi.mocked(adoptQrLoginSession).mockReturnValue(new Promise((resolve) => (finishAdoption = resolve)));
  const waiting = await render(<QrLoginPanel size={152} />);
  const poll = await cloud.nextPoll();
  await waiting.unmount();
  expect(poll.signal?.aborted).toBe(true);

  const adopting = await render(<QrLoginPanel size={152} />);
  await cloud.answer(APPROVED);
  await expect.element(adopting.getByText('Signing you in…')).toBeVisible();
  await adopting.unmount();
  finishAdoption(USER);
  // Gives the code after the adoption time to run. Otherwise the check below could pass too early.
  await new Promise(requestAnimationFrame);
  expect(login).not.toHaveBeenCalled();
});
