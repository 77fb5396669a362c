import { cloudNow } from '../../foundation/api/cloudClock';
import { encodeBase64Url, sha256 } from '../../foundation/digests';
import { createRandomId } from '../../foundation/ids';
import { type ImInstallationKey, originOf } from './signingKey';

interface DpopRequest {
  method: string;
  url: string;
  accessToken: string;
  nonce?: string | null;
  /** Unix time in seconds. */
  issuedAt?: number;
}

/**
 * Proves that a request comes from the installation that holds the key (DPoP, RFC 9449). Valid for one request only.
 */
export async function createDpopProof(
  { privateKey, publicJwk }: Pick<ImInstallationKey, 'privateKey' | 'publicJwk'>,
  { method, url, accessToken, nonce, issuedAt = Math.floor(cloudNow() / 1000) }: DpopRequest,
): Promise<string> {
  const { origin, pathname } = new URL(url);
  const { kty, crv, x, y } = publicJwk;
  const header = { typ: 'dpop+jwt', alg: 'ES256', jwk: { kty, crv, x, y } };
  const payload = {
    jti: createRandomId(),
    htm: method.toUpperCase(),
    htu: origin + pathname,
    iat: issuedAt,
    ath: encodeBase64Url(await sha256(accessToken)),
    ...(nonce && { nonce }),
  };
  const content = [header, payload].map((part) => encodeBase64Url(JSON.stringify(part))).join('.');
  const algorithm = { name: 'ECDSA', hash: 'SHA-256' };
  const signature = new Uint8Array(await crypto.subtle.sign(algorithm, privateKey, new TextEncoder().encode(content)));
  if (signature.length !== 64) throw new Error('Unexpected ES256 signature encoding.');
  return `${content}.${encodeBase64Url(signature)}`;
}

/** The latest nonce of each server, which the next proof has to contain. */
export class DpopNonceCache {
  private readonly nonces = new Map<string, string>();

  get(url: string): string | null {
    return this.nonces.get(originOf(url)) ?? null;
  }

  /**
   * Stores the nonce of a response. Returns whether the request was refused because of it, and should be signed again.
   */
  observe(url: string, reply: Pick<Response, 'headers' | 'status'>): boolean {
    const nonce = reply.headers.get('DPoP-Nonce');
    if (!nonce) return false;
    this.nonces.set(originOf(url), nonce);
    return reply.status === 400 || reply.status === 401;
  }

  clearAuthority(url: string): void {
    this.nonces.delete(originOf(url));
  }

  clear(): void {
    this.nonces.clear();
  }
}
