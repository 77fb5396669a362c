import { createHash, createPublicKey, randomUUID, verify } from 'node:crypto';
import { fieldsOf, parseJsonObject } from '../../common/jsonObject';
import { ApiFailure, type Call } from '../http';

const NONCE_LIFETIME_MS = 5 * 60_000;
const MAX_AGE_S = 5 * 60;

let nonce = { text: randomUUID(), since: Date.now() };
const usedProofs = new Set<string>();

/** Changes from time to time, as on a real server, so that clients have to handle a refusal and sign again. */
function currentNonce(): string {
  if (Date.now() - nonce.since > NONCE_LIFETIME_MS) {
    nonce = { text: randomUUID(), since: Date.now() };
    usedProofs.clear(); // they contain the old one
  }
  return nonce.text;
}

/**
 * Checks that the device's key has signed exactly this request and access token, and that the proof wasn't used before.
 * Returns the thumbprint of the key.
 */
export function checkDeviceProof({ request, response, url }: Call, expectedNonce = currentNonce()): string {
  const [head = '', body = '', signature = ''] = String(request.headers.dpop ?? '').split('.');
  const { typ, alg, jwk } = decode(head);
  const key = fieldsOf(jwk) as { kty?: string; crv?: string; x?: string; y?: string };
  if (typ !== 'dpop+jwt' || alg !== 'ES256' || !isSignedBy(key, `${head}.${body}`, signature)) {
    throw refusal('The proof is not signed by its key');
  }
  const claims = decode(body);
  if (claims.nonce !== expectedNonce) {
    response.setHeader('DPoP-Nonce', expectedNonce);
    throw new ApiFailure(401, 'IM_DPOP_NONCE_REQUIRED', 'Sign again with the nonce');
  }
  const accessToken = request.headers.authorization?.replace(/^Bearer /i, '') ?? '';
  const isForThisRequest =
    claims.htm === request.method &&
    claims.htu === `http://${request.headers.host}${url.pathname}` &&
    claims.ath === createHash('sha256').update(accessToken).digest('base64url') &&
    Math.abs(Date.now() / 1000 - Number(claims.iat)) < MAX_AGE_S;
  if (!isForThisRequest) throw refusal('The proof is for another request');
  const proofId = String(claims.jti);
  if (usedProofs.has(proofId)) {
    // Browsers repeat a request by themselves if its connection closes. The nonce asks the client to sign it again.
    response.setHeader('DPoP-Nonce', expectedNonce);
    throw refusal('The proof was used before');
  }
  usedProofs.add(proofId);
  return thumbprintOf(key);
}

function refusal(message: string): ApiFailure {
  return new ApiFailure(401, 'IM_DPOP_INVALID', message);
}

function decode(part: string): Record<string, unknown> {
  return parseJsonObject(Buffer.from(part, 'base64url').toString('utf8')) ?? {};
}

function isSignedBy(jwk: { kty?: string; crv?: string; x?: string; y?: string }, content: string, signature: string) {
  if (jwk.kty !== 'EC' || jwk.crv !== 'P-256') return false;
  try {
    const key = createPublicKey({ key: jwk, format: 'jwk' });
    const options = { key, dsaEncoding: 'ieee-p1363' } as const;
    return verify('sha256', Buffer.from(content), options, Buffer.from(signature, 'base64url'));
  } catch {
    return false; // The coordinates aren't a point of the curve.
  }
}

export function thumbprintOf({ crv, kty, x, y }: { crv?: unknown; kty?: unknown; x?: unknown; y?: unknown }): string {
  return createHash('sha256').update(JSON.stringify({ crv, kty, x, y })).digest('base64url');
}
