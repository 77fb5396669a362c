import { type ApiEnvelope, accessTokenSubject, apiClient, type RequestOptions } from '../../foundation/api/apiClient';
import { createRandomId } from '../../foundation/ids';
import { ImWireProtocolError, type Rule } from '../wire/wireRules';
import { createDpopProof, DpopNonceCache } from './dpopProof';
import type { ImInstallationKey } from './signingKey';
import { throwIfCanceled } from './throwIfCanceled';

/** The account and the device that send a request. The device's key signs it. */
interface Sender {
  accountId: string;
  installationId: string;
  key: ImInstallationKey;
}

const sharedNonces = new DpopNonceCache();

/** Idempotency key: identifies a command or a message before the cloud has it, so that repeating it has no effect. */
export const createImCommandId = createRandomId;

export class ImAccountTokenMismatchError extends Error {
  override readonly name = 'ImAccountTokenMismatchError';
  readonly code = 'IM_ACCOUNT_TOKEN_MISMATCH';

  constructor() {
    super('The authenticated session changed while Messages was preparing a request.');
  }
}

export function assertImAccountToken(accessToken: string, accountId: string): void {
  if (accessTokenSubject(accessToken) !== accountId) throw new ImAccountTokenMismatchError();
}

/** Call this when the request is made, not later: only the account that is signed in at this moment may send it. */
export function buildImRequestOptions(
  { accountId, installationId, key }: Sender,
  { idempotencyKey, signal }: { idempotencyKey?: string; signal?: AbortSignal } = {},
): RequestOptions {
  const headers = {
    'Quorvanel-Installation-ID': installationId,
    ...(idempotencyKey && { 'Idempotency-Key': idempotencyKey }),
  };
  const identity = apiClient.captureAccountIdentity();
  return {
    ...createSignedRequestOptions(key, { headers, accountId, signal }),
    ...(identity?.accountId === accountId && { expectedAccountIdentity: identity }),
  };
}

export function createSignedRequestOptions(
  key: ImInstallationKey,
  {
    headers = {},
    nonces = sharedNonces,
    accountId,
    signal,
  }: { headers?: Record<string, string>; nonces?: DpopNonceCache; accountId?: string; signal?: AbortSignal } = {},
): RequestOptions {
  return {
    signal,
    // Called for every attempt, because the server accepts each proof only once.
    async headers({ method, url, accessToken }) {
      throwIfCanceled(signal, 'Messages request was canceled.');
      if (!accessToken) throw new Error('Messages requires an authenticated session.');
      if (accountId) assertImAccountToken(accessToken, accountId);
      const DPoP = await createDpopProof(key, { method, url, accessToken, nonce: nonces.get(url) });
      return { ...headers, DPoP };
    },
    handleResponse: async (reply, { url }) => (nonces.observe(url, reply) ? 'retry' : 'continue'),
  };
}

/** Validates the data of a response. Invalid data becomes a failure, so that it never reaches a store. */
export async function validateImResult<Data>(
  reply: Promise<ApiEnvelope<unknown>>,
  parse: Rule<Data> | ((value: unknown) => Data),
): Promise<ApiEnvelope<Data>> {
  const envelope = await reply;
  if (!envelope.success) return envelope;
  if (envelope.data === undefined) return invalidReply('Messages response data is missing.');
  try {
    return { ...envelope, data: (parse as (value: unknown) => Data)(envelope.data) };
  } catch (error) {
    return invalidReply(
      error instanceof ImWireProtocolError ? error.message : 'Messages returned an invalid response.',
    );
  }
}

function invalidReply(message: string): ApiEnvelope<never> {
  return { success: false, error: { code: 'IM_PROTOCOL_INVALID', message } };
}
