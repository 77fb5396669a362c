/*
 * Stands in for the desktop host, the page storage and the cloud, so that account tests run
 * without any of them. The fakes agree on one convention: the e-mail address used to sign in
 * becomes the account id, goes into the token, and is read back from there by the profile route.
 * Each install function replaces a global, so it has to run before the code that uses that global.
 */
import { vi } from 'vitest';
import type { Answers } from '../../../common/bridge/bridgeTypes';
import { createFakeStorage } from '../device/createFakeStorage.testing';

/** Returns an access token for the account, in the format of the authentication backend. */
export function tokenOf(accountId: string): string {
  const base64url = (value: object) => btoa(JSON.stringify(value)).replace(/=+$/, '');
  // `exp` is in seconds, one hour ahead. The random `jti` makes two tokens for one account differ
  // even within the same second, so tests can tell a renewed token from the old one.
  const payload = { sub: accountId, exp: Math.floor(Date.now() / 1000) + 3600, jti: crypto.randomUUID() };
  return `${base64url({ alg: 'HS256' })}.${base64url(payload)}.c2lnbmF0dXJl`;
}

/**
 * Installs a fake window for tests in Node.js, whose host keeps the session file in memory. `answers` overrides single
 * channels.
 */
export function installFakeWindow(answers: Answers = {}) {
  const sessionFile = new Map<string, string>();
  // `answers` comes last, so a test's channel replaces the default one of the same name.
  const channels: Answers = {
    'auth-storage:get': (key) => ({ success: true, value: sessionFile.get(key) ?? null }),
    'auth-storage:set': (key, value) => ({ success: sessionFile.set(key, value).has(key) }),
    'auth-storage:remove': (key) => ({ success: true, existed: sessionFile.delete(key) }),
    'auth-storage:clear': () => ({ success: true, done: sessionFile.clear() }),
    ...answers,
  };
  // An unknown channel resolves to undefined. As the function is async, an answer that throws
  // becomes a rejected promise, as a failing call to a host would.
  const invoke = vi.fn(async (channel: keyof Answers, ...args: unknown[]) =>
    (channels[channel] as ((...args: unknown[]) => unknown) | undefined)?.(...args),
  );
  const page = Object.assign(new EventTarget(), { desktopBridge: { invoke } });
  vi.stubGlobal('window', page);
  return { invoke, sessionFile, page };
}

export function installFakeLocalStorage() {
  vi.stubGlobal('localStorage', createFakeStorage());
}

/**
 * Installs a fake authentication backend and profile route, for accounts whose e-mail address is their id. `answers`
 * overrides single routes.
 */
export function installFakeCloud(answers: Record<string, () => Response | Promise<Response>> = {}) {
  const fetchStub = vi.fn(async (address: string | URL | Request, init: RequestInit = {}) => {
    const { pathname } = new URL(String(address));
    const route = `${init.method ?? 'GET'} ${pathname}`;
    const special = answers[route];
    // Overrides come before the body is parsed, and may return a promise that stays pending.
    if (special) return special();

    const body = typeof init.body === 'string' && init.body !== '' ? JSON.parse(init.body) : {};
    if (route === 'POST /auth/v1/token') return Response.json(sessionOf(body.email));
    if (route === 'POST /auth/v1/signup') return Response.json({ id: body.email, email: body.email });
    if (route === 'POST /auth/v1/logout') return new Response(null, { status: 204 });
    // The profile belongs to whichever account the request's bearer token names, not to the last
    // sign-in.
    const accountId = JSON.parse(atob(new Headers(init.headers).get('Authorization')?.split('.')[1] ?? 'e30=')).sub;
    // Any route not handled above gets this reply, including a PATCH of the profile.
    return Response.json({ success: true, data: { user: { id: accountId, display_name: 'Ann' }, features: {} } });
  });
  vi.stubGlobal('fetch', fetchStub);
  return {
    /** Returns the JSON bodies that one route received. */
    bodiesOf(route: string): unknown[] {
      // Bodies come in call order, with null for a request without one. Calls made after another
      // installFakeCloud go to the new stub and don't appear here.
      return fetchStub.mock.calls
        .filter(([address, init]) => route === `${init?.method ?? 'GET'} ${new URL(String(address)).pathname}`)
        .map(([, init]) => JSON.parse(String(init?.body ?? 'null')));
    },
  };
}

function sessionOf(accountId: string) {
  return {
    access_token: tokenOf(accountId),
    refresh_token: 'refresh',
    token_type: 'bearer',
    expires_in: 3600,
    user: { id: accountId, email: accountId, aud: 'authenticated', app_metadata: {}, user_metadata: {} },
  };
}
