import { createHmac, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto';
import { type Account, hashToken } from './accounts';
import type { CloudData } from './cloudData';
import { ApiFailure } from './http';

// Clients renew a token that is valid for less than 90 s. If it lived only a little longer, they would renew it all the
// time.
const TOKEN_LIFETIME_S = 3600;

export interface Claims {
  sub: string;
  exp: number;
  session_id: string;
}

export interface Session {
  access_token: string;
  token_type: 'bearer';
  expires_in: number;
  /** Unix time in seconds, by the cloud's clock. */
  expires_at: number;
  refresh_token: string;
  user: Record<string, unknown>;
}

export function openSession(data: CloudData, account: Account): Session {
  const sessionId = randomUUID();
  const refreshToken = randomBytes(24).toString('base64url');
  account.sessions.set(sessionId, hashToken(refreshToken));
  return sessionReply(data, account, sessionId, refreshToken);
}

/** The refresh token stays the same, so that an app that was killed before it stored the response stays signed in. */
export function renewSession(data: CloudData, refreshToken: string): Session | null {
  const known = data.sessionByToken(refreshToken);
  return known ? sessionReply(data, known.account, known.sessionId, refreshToken) : null;
}

function sessionReply(data: CloudData, account: Account, sessionId: string, refreshToken: string): Session {
  const claims = {
    sub: account.id,
    exp: Math.floor(Date.now() / 1000) + TOKEN_LIFETIME_S,
    session_id: sessionId,
    // Makes each token unique, because clients compare tokens to see whether theirs was already renewed.
    jti: randomUUID(),
    role: 'authenticated',
  };
  const content = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(claims)}`;
  return {
    access_token: `${content}.${sign(data, content)}`,
    token_type: 'bearer',
    expires_in: TOKEN_LIFETIME_S,
    expires_at: claims.exp,
    refresh_token: refreshToken,
    user: userOf(account),
  };
}

export function userOf(account: Account) {
  return {
    id: account.id,
    aud: 'authenticated',
    email: account.email,
    user_metadata: { full_name: account.profile.display_name },
    app_metadata: {},
    created_at: account.profile.created_at,
  };
}

/** Returns the account and session of a request's bearer token. Throws if the token isn't valid. */
export function authorize(data: CloudData, authorization: string | undefined) {
  const token = authorization?.match(/^Bearer (.+)$/i)?.[1];
  if (!token) throw new ApiFailure(401, 'AUTH_MISSING', 'Sign in first');
  const claims = readClaims(data, token);
  const account = claims && data.account(claims.sub);
  if (!claims || !account?.sessions.has(claims.session_id)) {
    throw new ApiFailure(401, 'AUTH_INVALID', 'This session has ended');
  }
  if (claims.exp * 1000 <= Date.now()) throw new ApiFailure(401, 'AUTH_EXPIRED', 'The token has expired');
  return { account, sessionId: claims.session_id, claims };
}

function readClaims(data: CloudData, token: string): Claims | null {
  const [header, payload, signature] = token.split('.');
  if (!header || !payload || !signature) return null;
  const expected = Buffer.from(sign(data, `${header}.${payload}`));
  const given = Buffer.from(signature);
  if (expected.length !== given.length || !timingSafeEqual(expected, given)) return null;
  return JSON.parse(Buffer.from(payload, 'base64url').toString('utf8')) as Claims;
}

function encode(value: unknown): string {
  return Buffer.from(JSON.stringify(value)).toString('base64url');
}

function sign(data: CloudData, content: string): string {
  return createHmac('sha256', data.tokenSecret).update(content).digest('base64url');
}
