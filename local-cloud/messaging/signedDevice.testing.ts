import { createHash, generateKeyPairSync, randomUUID, sign } from 'node:crypto';
import type { openTestCloud } from '../testClient.testing';

export type TestCloud = Awaited<ReturnType<typeof openTestCloud>>;

/** Registers a device for an account. It signs each request in the same way as the app. */
export async function openDevice({ cloud, signIn }: TestCloud, email: string) {
  const { ask, token } = await signIn(email);
  const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  const { kty, crv, x, y } = publicKey.export({ format: 'jwk' });
  const jwk = { kty, crv, x, y };
  const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');

  function prove(route: string, nonce: string | null, jti: string = randomUUID()): string {
    const [method, path = ''] = route.split(' ');
    const htu = `${cloud.url}${path.split('?')[0]}`;
    const ath = createHash('sha256').update(token).digest('base64url');
    const claims = { jti, htm: method, htu, iat: Math.floor(Date.now() / 1000), ath, ...(nonce && { nonce }) };
    const content = `${encode({ typ: 'dpop+jwt', alg: 'ES256', jwk })}.${encode(claims)}`;
    const signature = sign('sha256', Buffer.from(content), { key: privateKey, dsaEncoding: 'ieee-p1363' });
    return `${content}.${signature.toString('base64url')}`;
  }

  const device = { platform: 'desktop', app_version: '0.2.4', public_key_jwk: jwk };
  const { data: challenge } = await ask('POST /v1/im/installations/challenges', device);
  const register = 'POST /v1/im/installations';
  const registration = await ask(
    register,
    { ...device, challenge_id: challenge.challenge_id },
    { DPoP: prove(register, challenge.nonce), 'Idempotency-Key': randomUUID() },
  );
  let nonce: string | null = null;

  async function send(route: string, body?: object, headers: Record<string, string> = {}) {
    const signed = () => ({ ...headers, DPoP: prove(route, nonce), 'Quorvanel-Installation-ID': registration.data.id });
    const reply = await ask(route, body, signed());
    if (reply.error?.code !== 'IM_DPOP_NONCE_REQUIRED') return reply;
    nonce = reply.headers.get('DPoP-Nonce');
    return ask(route, body, signed());
  }
  return { ask, prove, send, installationId: registration.data.id as string, getNonce: () => nonce };
}
