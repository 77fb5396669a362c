/*
 * Runs the login screen in a real browser and checks registration, validation, error messages and
 * sign-in through the browser. The account service is spied on, QR polling is answered by a fake
 * cloud, and session adoption is mocked, so each test decides when and how a request ends. The
 * last cases call the builder of the handoff address directly.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { authService } from '../../foundation/account/authService';
import { useUserStore } from '../../foundation/account/userStore';
import { setLocale } from '../../i18n/localeStore';
import { accessibilityFaults } from '../../kit/accessibilityFaults';
import { keepFocusPlace } from '../../kit/dialogs/keepFocusPlace';
import { adoptQrLoginSession } from '../../mirror/authSession';
import { buildDesktopOAuthHandoffUrl } from './buildDesktopOAuthHandoffUrl';
import { installFakeQrCloud } from './fakeQrCloud.testing';
import { LoginScreen } from './LoginScreen';

// Replaces the module's functions with mocks, which lets a test hold back `adoptQrLoginSession`
// for as long as it needs.
vi.mock('../../mirror/authSession');

const login = vi.fn();
let cloud: ReturnType<typeof installFakeQrCloud>;
beforeAll(keepFocusPlace);
beforeEach(() => {
  cloud = installFakeQrCloud();
  // `mockReset` forgets the calls of earlier tests and returns the mock itself, which then takes
  // the place of the store's `login`.
  useUserStore.setState({ login: login.mockReset() });
});

async function openForm() {
  const screen = await render(<LoginScreen />);
  await screen.getByRole('button', { name: 'Continue with email' }).click();
  return {
    screen,
    email: screen.getByLabelText('Email', { exact: true }),
    password: screen.getByLabelText('Password', { exact: true }),
  };
}

test('a new account that must be confirmed leads to the filled-in sign-in form', async () => {
  const register = vi
    .spyOn(authService, 'register')
    .mockResolvedValue({ ok: true, data: { needsEmailConfirmation: true, user: null } });
  const screen = await render(<LoginScreen />);
  await screen.getByRole('button', { name: 'Create an account' }).click();
  await screen.getByRole('button', { name: 'Continue with email' }).click();
  await expect.element(screen.getByLabelText('Name')).toHaveFocus();
  // The spaces around the address are deliberate: the call expected below has none.
  await screen.getByLabelText('Email', { exact: true }).fill(' mara@example.com ');
  await screen.getByLabelText('Password', { exact: true }).fill('12345678');
  await screen.getByRole('button', { name: 'Create Account' }).click();
  // The name is checked first, so this submit ends before the service is called. That is why
  // exactly one call is expected later.
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Please enter your name');

  await screen.getByLabelText('Name').fill('Mara');
  await screen.getByRole('button', { name: 'Create Account' }).click();
  // The last argument is false because the box for news was not ticked.
  expect(register).toHaveBeenCalledExactlyOnceWith('mara@example.com', '12345678', 'Mara', undefined, false);
  await expect.element(screen.getByRole('heading', { name: 'Sign In', exact: true })).toBeVisible();
  await expect.element(screen.getByText(/^We've emailed you a confirmation link/)).toBeVisible();
  // The password is still there after the change of mode, since both modes share the input.
  await expect.element(screen.getByLabelText('Password', { exact: true })).toHaveValue('12345678');
  expect(await accessibilityFaults()).toEqual([]);
});

test('nothing is sent without a valid email address or with a password that is too short', async () => {
  const reset = vi.spyOn(authService, 'requestPasswordReset');
  const signIn = vi.spyOn(authService, 'login');
  const { screen, email, password } = await openForm();
  // One character short of the minimum of 8. The reset ignores it, as it looks only at the
  // address.
  await password.fill('1234567');
  await screen.getByRole('button', { name: 'Forgot password?' }).click();
  await expect.element(email).toHaveFocus();
  // The address is still empty, so the field is focused without an error.
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  // Not empty any more but still invalid, so now there is a message. The address is checked before
  // the password, whose fault shows only once the address is right.
  await email.fill('mara@');
  await screen.getByRole('button', { name: 'Sign In', exact: true }).click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Please enter a valid email address');
  await email.fill('mara@example.com');
  await screen.getByRole('button', { name: 'Sign In', exact: true }).click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Use at least 8 characters');
  await expect.element(password).toHaveFocus();
  expect(reset).not.toHaveBeenCalled();
  expect(signIn).not.toHaveBeenCalled();
});

test("after a wrong password the field has the focus, and the error is in the user's language", async () => {
  vi.spyOn(authService, 'login').mockImplementation(async () => {
    // The delay keeps the form busy for a moment. Its fields are disabled then and can lose the
    // focus, which must be back in the password field at the end.
    await new Promise((resolve) => setTimeout(resolve, 100));
    return { ok: false, error: { code: 'invalid_credentials', message: 'Invalid login credentials' } };
  });
  const { screen, email, password } = await openForm();
  await email.fill('mara@example.com');
  await password.fill('12345678');
  await setLocale('de');
  // Submits from the password field, which was filled last and so has the focus.
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('E-Mail-Adresse oder Passwort stimmt nicht');
  // Restores English, because the locale is shared and the other tests look up English labels.
  await setLocale('en');
  await expect.element(password).toHaveFocus();
});

test.each([
  {
    lacks: 'a credential service',
    failure: 'OS-backed encryption is unavailable',
    advice: 'Enable the system credential',
  },
  { lacks: 'space on the disk', failure: 'ENOSPC: no space left on device, write', advice: 'Free some space' },
])('a sign-in that fails without $lacks explains what to do', async ({ failure, advice }) => {
  // A rejected promise takes the catch in `run`, unlike a refusal, which arrives as a result with
  // `ok: false`.
  vi.spyOn(authService, 'login').mockRejectedValue(new Error(failure));
  const { screen, email, password } = await openForm();
  await email.fill('mara@example.com');
  await password.fill('12345678');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent(advice);
});

test('a cancelled sign-in in the browser never signs in, even if it succeeds afterwards', async () => {
  // With `noopener` the real `window.open` returns null as well, so the screen can't tell the
  // difference.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const user = { id: 'u1', display_name: 'Mara', email: 'mara@example.com', avatar_url: null };
  let finishAdoption = (_user: typeof user) => {};
  // The promise runs its callback at once, so `finishAdoption` is the real resolver from here on,
  // and the adoption stays pending until the test calls it.
  vi.mocked(adoptQrLoginSession).mockReturnValueOnce(new Promise((resolve) => (finishAdoption = resolve)));

  const screen = await render(<LoginScreen />);
  // This poll belongs to the QR code for the phone, which has its own session.
  await cloud.nextPoll();
  await screen.getByRole('button', { name: 'Google' }).click();
  await expect.element(screen.getByText('Opening Google in your browser…')).toBeVisible();
  await cloud.answer({ status: 'approved', session: { access_token: 'a', refresh_token: 'r' } });
  // Cancelling before this point would test an earlier stage, in which no adoption is under way.
  await vi.waitFor(() => expect(adoptQrLoginSession).toHaveBeenCalledOnce());
  await screen.getByRole('button', { name: 'Cancel' }).click();

  // Starts a second sign-in, so that the late result of the first has something it could disturb.
  await screen.getByRole('button', { name: 'GitHub' }).click();
  const id = (await cloud.nextPoll()).id;
  expect(open).toHaveBeenLastCalledWith(
    buildDesktopOAuthHandoffUrl(id, 'n'.repeat(43), 'github'),
    '_blank',
    'noopener,noreferrer',
  );
  finishAdoption(user);
  // Gives the callbacks of the resolved promise time to run. Without the wait, the next check
  // could pass merely because it came too early.
  await new Promise(requestAnimationFrame);
  expect(login).not.toHaveBeenCalled();
  await expect.element(screen.getByText('Opening GitHub in your browser…')).toBeVisible();
});

// Each row breaks one argument and keeps the others valid, so the error can only come from that
// one. The first id has the right length of 26 but a letter that isn't allowed, and the nonce has
// 42 characters where 43 are accepted.
test.each([
  ['an invalid letter in the id', 'I'.repeat(26), 'n'.repeat(43), 'google'],
  ['a short nonce', '0'.repeat(26), 'n'.repeat(42), 'google'],
  ['an unknown provider', '0'.repeat(26), 'n'.repeat(43), 'evil'],
])('the browser is not sent to a page with %s', (_fault, id, nonce, provider) => {
  // The cast only satisfies the compiler, so that an unknown provider reaches the check at run
  // time.
  expect(() => buildDesktopOAuthHandoffUrl(id, nonce, provider as 'google')).toThrow('Invalid Desktop OAuth handoff');
});
