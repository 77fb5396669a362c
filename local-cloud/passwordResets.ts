import { randomBytes } from 'node:crypto';
import { rmSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { openWithDesktop } from '../desktop-host/platform/desktop/openWithDesktop';
import { replacePrivateFile } from '../desktop-host/replacePrivateFile';
import { escapeHtml } from '../src/render/markdown/escapeHtml';
import { ApiFailure, type CloudServices, type PublicRoute, readBody, textOf } from './http';
import { sendPage } from './publicPage';

const LINK_LIFETIME_MS = 15 * 60_000;
/** The app's sign-in form doesn't accept shorter ones. */
const PASSWORD_MIN_LENGTH = 8;

/** By the secret part of the link. */
const resets = new Map<string, { accountId: string; expiresAt: number }>();

/**
 * Opens a link for a new password in the user's browser, because the cloud can't send emails. Does nothing if no
 * account has this email address.
 */
export async function openPasswordReset(cloud: CloudServices, email: string): Promise<void> {
  const account = cloud.data.accountByEmail(email);
  if (!account) return;
  for (const [secret, { accountId }] of resets) if (accountId === account.id) resets.delete(secret);
  const secret = randomBytes(24).toString('base64url');
  resets.set(secret, { accountId: account.id, expiresAt: Date.now() + LINK_LIFETIME_MS });
  const link = `${cloud.url}/new-password/${secret}`;
  // A private file that leads to the link, because every user of the machine can read the arguments of a program.
  replacePrivateFile(
    linkFile(),
    `<!doctype html><meta http-equiv="refresh" content="0; url=${link}"><a href="${link}">New password</a>\n`,
  );
  try {
    await openWithDesktop(linkFile(), {});
  } catch {
    resets.delete(secret);
    removeLinkFile();
    throw new ApiFailure(500, 'NO_BROWSER', 'There is no browser here to open the link for a new password');
  }
}

/** Not in a hidden folder or a temporary one: browsers that were installed as a snap can't read these. */
const linkFile = () => join(homedir(), 'quorvanel-new-password.html');

const removeLinkFile = () => rmSync(linkFile(), { force: true });

export const passwordPages: Record<string, PublicRoute> = {
  'GET /new-password/:secret': (call) => answer(call),

  async 'POST /new-password/:secret'(call) {
    const form = new URLSearchParams((await readBody(call.request)).toString('utf8'));
    answer(call, form.get('password') ?? '');
  },
};

/** Without a valid new password, sends the form for it. */
function answer({ cloud, params, response }: Parameters<PublicRoute>[0], password = '') {
  const secret = textOf(params[0]);
  const reset = resets.get(secret);
  const account = reset && cloud.data.account(reset.accountId);
  if (!account || reset.expiresAt < Date.now()) {
    const body = '<p>This link has expired. Choose “Forgot password?” in Quorvanel again.</p>';
    return sendPage(response, { status: 404, title: 'Not found', body });
  }
  removeLinkFile();
  if (password.length < PASSWORD_MIN_LENGTH) {
    return sendPage(response, {
      title: 'New password',
      body: `<form method="post">
<p><label for="password">For ${escapeHtml(account.email)}, at least ${PASSWORD_MIN_LENGTH} characters:</label></p>
<p><input id="password" name="password" type="password" minlength="${PASSWORD_MIN_LENGTH}" autocomplete="new-password" required autofocus></p>
<button>Save</button></form>`,
    });
  }
  cloud.data.setPassword(account, password);
  resets.delete(secret);
  sendPage(response, { title: 'Password changed', body: '<p>Go back to Quorvanel and sign in with it.</p>' });
}
