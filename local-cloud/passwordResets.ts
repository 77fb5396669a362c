import { randomBytes } from 'node:crypto';
import { openWithDesktop } from '../desktop-host/platform/desktop/openWithDesktop';
import { escapeHtml } from '../src/render/markdown/escapeHtml';
import { ApiFailure, type Call, type CloudServices, type PublicRoute, readBody, textOf } from './http';
import { isFromOwnUser } from './isFromOwnUser';
import { sendPage } from './publicPage';

const LINK_LIFETIME_MS = 15 * 60_000;
/** The app's sign-in form doesn't accept shorter ones. */
const PASSWORD_MIN_LENGTH = 8;

/** By the secret part of the link. */
const resets = new Map<string, { accountId: string; expiresAt: number }>();

/**
 * Opens a link for a new password in the browser of the user who runs the cloud, which can't send emails. Rejects
 * requests of other users. Does nothing if no account has this email address.
 */
export async function openPasswordReset(cloud: CloudServices, email: string, request: Call['request']): Promise<void> {
  if (!isFromOwnUser(request)) {
    throw new ApiFailure(403, 'NOT_OWN_CLOUD', 'Only the app that has started this cloud can reset a password');
  }
  const account = cloud.data.accountByEmail(email);
  if (!account) return;
  for (const [secret, { accountId }] of resets) if (accountId === account.id) resets.delete(secret);
  const secret = randomBytes(24).toString('base64url');
  resets.set(secret, { accountId: account.id, expiresAt: Date.now() + LINK_LIFETIME_MS });
  try {
    await openWithDesktop(`${cloud.url}/new-password/${secret}`, {});
  } catch {
    resets.delete(secret);
    throw new ApiFailure(500, 'NO_BROWSER', 'There is no browser here to open the link for a new password');
  }
}

export const passwordPages: Record<string, PublicRoute> = {
  'GET /new-password/:secret': (call) => answer(call),

  async 'POST /new-password/:secret'(call) {
    const form = new URLSearchParams((await readBody(call.request)).toString('utf8'));
    answer(call, form.get('password') ?? '');
  },
};

/** Without a valid new password, sends the form for it. */
function answer({ cloud, params, request, response }: Parameters<PublicRoute>[0], password = '') {
  const secret = textOf(params[0]);
  const reset = resets.get(secret);
  const account = reset && cloud.data.account(reset.accountId);
  // Other users of the machine can see the link while the browser is started with it.
  if (!account || reset.expiresAt < Date.now() || !isFromOwnUser(request)) {
    const body = '<p>This link has expired. Choose “Forgot password?” in Quorvanel again.</p>';
    return sendPage(response, { status: 404, title: 'Not found', body });
  }
  if (password.length < PASSWORD_MIN_LENGTH) {
    return sendPage(response, {
      title: 'New password',
      body: `<form method="post">
<p><label for="password">For ${escapeHtml(account.email)}, at least ${PASSWORD_MIN_LENGTH} characters:</label></p>
<p><input id="password" name="password" type="password" minlength="${PASSWORD_MIN_LENGTH}" autocomplete="new-password" required autofocus></p>
<button>Save</button></form>`,
    });
  }
  resets.delete(secret);
  cloud.data.setPassword(account.id, password);
  sendPage(response, { title: 'Password changed', body: '<p>Go back to Quorvanel and sign in with it.</p>' });
}
