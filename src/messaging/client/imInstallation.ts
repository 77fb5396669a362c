/*
 * Opens and ends the session that the other Messages requests need, and registers the device when
 * its key has no installation id yet. ensureImInstallation keeps one operation at a time in a
 * module variable, and its promise serves as the cache after it resolves. Registration runs in
 * steps: get a key, get a challenge, send a signed registration, store the result. Challenges are
 * held per scope beside the operation, so a later attempt can continue where a failed one stopped.
 * Operation ids keep an old attempt from clearing what a newer one owns.
 */
import { type ApiEnvelope, apiClient, type RequestOptions } from '../../foundation/api/apiClient';
import { createRandomId, nowIso } from '../../foundation/ids';
import { getImDeviceInfo } from '../getImDeviceInfo';
import { type ImInstallation, parseImInstallation } from '../wire/accountSync';
import { createDpopProof } from './dpopProof';
import { assertImAccountToken } from './imRequests';
import {
  ensureImInstallationKey,
  type ImInstallationKey,
  imInstallationKeyStore,
  originOf,
  persistImInstallationKey,
} from './signingKey';
import { cancelReasonOf, throwIfCanceled } from './throwIfCanceled';

const CANCELED = 'Messages installation was canceled.';

/** A registered installation of the app. Every call of `imApi` takes it first. */
export interface ImSession {
  /** The cloud and the account. Stored messages belong to this scope, so they outlive the installation. */
  scope: string;
  /**
   * Must be the account of the access token, which is checked for each registration request.
   */
  accountId: string;
  /** Identifies the attempt that opened this session. */
  singletonId: string;
  installationId: string;
  key: ImInstallationKey;
  /** Only set if the key has just been registered. */
  installation?: ImInstallation;
}

/**
 * Carries the server's error code, by which openSession and registerWithChallengeRetry decide
 * whether another attempt makes sense.
 */
export class ImInstallationError extends Error {
  override readonly name = 'ImInstallationError';

  constructor(
    readonly code: string,
    message: string,
    readonly httpStatus?: number,
  ) {
    super(message);
  }
}

/**
 * Holds all that is needed to repeat a registration under the same idempotency key, including the
 * platform and app version first sent.
 */
interface PendingChallenge {
  operationId: string;
  challenge: { challenge_id: string; nonce: string };
  registrationIdempotencyKey: string;
  platform: string;
  appVersion: string;
}

interface Operation {
  id: string;
  scope: string;
  controller: AbortController;
  session: Promise<ImSession>;
}

let current: Operation | null = null;
/** Challenges outlive a lost connection, so that a registration whose response was lost isn't made twice. */
const pendingChallenges = new Map<string, PendingChallenge>();

/** Returns the `scope` that each session of the account has. */
export function imScopeOf(accountId: string, baseUrl: string = apiClient.getBaseUrl()): string {
  return `${originOf(baseUrl)}|${accountId}`;
}

/**
 * Single flight: resolves to the account's session, after registering this installation if necessary. Concurrent
 * callers share one attempt.
 */
export function ensureImInstallation(
  accountId: string,
  baseUrl: string = apiClient.getBaseUrl(),
  { signal }: { signal?: AbortSignal } = {},
): Promise<ImSession> {
  const scope = imScopeOf(accountId, baseUrl);
  // A caller that joins here gets the existing promise, and its own signal is ignored. Only the
  // signal of the caller that started the attempt can cancel it.
  if (current?.scope === scope) return current.session;
  current?.controller.abort(new DOMException('Messages account changed.', 'AbortError'));

  const controller = new AbortController();
  const cancel = () => controller.abort(cancelReasonOf(signal, CANCELED));
  // An already aborted signal fires no further event, so it has to be tested as well as listened
  // to.
  if (signal?.aborted) cancel();
  signal?.addEventListener('abort', cancel, { once: true });

  const id = createRandomId();
  const session = openSession({ id, scope, accountId, baseUrl, signal: controller.signal }).then(
    (opened) => {
      // Once the session is open, an abort of the caller's signal no longer affects it.
      signal?.removeEventListener('abort', cancel);
      return opened;
    },
    (error) => {
      signal?.removeEventListener('abort', cancel);
      // A canceled attempt gives up its challenge, while other failures leave it for the next
      // attempt.
      if (controller.signal.aborted) dropChallenge(scope, id);
      // By now another account may have replaced this operation. Without the comparison, a late
      // failure would clear the newer one.
      if (current?.id === id) current = null;
      throw error;
    },
  );
  // Set before any waiting caller can run, since openSession's outcome is handled asynchronously.
  // A second call for the scope therefore finds this attempt.
  current = { id, scope, controller, session };
  return session;
}

/** Ends the current session, so that the next call opens a new one. With arguments, only if they match it. */
export function clearImInstallationSession(scope?: string, operationId?: string): void {
  const isCurrent =
    (scope === undefined || scope === current?.scope) && (operationId === undefined || operationId === current?.id);
  if (!isCurrent) {
    // The session isn't current, but its challenge may still be stored. With an operation id, it
    // is removed only if that operation holds it.
    if (scope !== undefined) dropChallenge(scope, operationId);
    return;
  }
  if (!current) return;
  pendingChallenges.delete(current.scope);
  current.controller.abort(new DOMException('Messages session cleared.', 'AbortError'));
  current = null;
}

/** Call this after the cloud has revoked the installation. The next session gets a new key. */
export async function forgetImInstallation({ key, scope, singletonId }: ImSession): Promise<void> {
  // The key goes first. If the session were cleared before, a call in between could open a new one
  // with the revoked key.
  await imInstallationKeyStore.remove(key.id);
  clearImInstallationSession(scope, singletonId);
}

interface Opening {
  id: string;
  scope: string;
  accountId: string;
  baseUrl: string;
  signal: AbortSignal;
}

async function openSession(opening: Opening): Promise<ImSession> {
  const { id, scope, accountId, baseUrl, signal } = opening;
  const ensureKey = () => ensureImInstallationKey(accountId, baseUrl, undefined, undefined, signal);
  throwIfCanceled(signal, CANCELED);
  const device = await getImDeviceInfo();
  throwIfCanceled(signal, CANCELED);
  let key = await ensureKey();
  const identity = { scope, accountId, singletonId: id };
  // A key that already has an installation id needs no request, and the session then has no
  // installation record.
  if (key.installationId) return { ...identity, installationId: key.installationId, key };

  let installation: ImInstallation;
  try {
    installation = await registerWithChallengeRetry(opening, key, device);
  } catch (error) {
    // Revocation is the one error answered with a new key, and just once: if the second
    // registration fails too, its error reaches the caller.
    if (!(error instanceof ImInstallationError) || error.code !== 'IM_INSTALLATION_REVOKED') throw error;
    // The stored challenge was requested with the old public key, so it must not be used with the
    // next one.
    dropChallenge(scope, id);
    await imInstallationKeyStore.remove(key.id);
    key = await ensureKey();
    installation = await registerWithChallengeRetry(opening, key, device);
  }
  const registered = { ...key, installationId: installation.id, registeredAt: nowIso() };
  // Stored before the challenge is dropped. If storing fails without a cancellation, the next
  // attempt can repeat the same registration under the same idempotency key.
  await persistImInstallationKey(imInstallationKeyStore, registered, signal);
  dropChallenge(scope, id);
  return { ...identity, installationId: installation.id, key: registered, installation };
}

/** Registers this installation. If the challenge has expired in the meantime, tries once more with a new one. */
async function registerWithChallengeRetry(
  opening: Opening,
  key: ImInstallationKey,
  device: { platform: string; appVersion: string },
): Promise<ImInstallation> {
  for (let attempt = 0; ; attempt++) {
    const pending = await ensureChallenge(opening, key, device);
    try {
      return await sendRegistration(opening, key, pending);
    } catch (error) {
      const isOutdated = error instanceof ImInstallationError && error.code === 'IM_INSTALLATION_CHALLENGE_INVALID';
      // Attempt 0 may use a challenge left from earlier. If that is refused, it is dropped and
      // attempt 1 requests another; a refusal then is final.
      if (!isOutdated || attempt > 0) throw error;
      dropChallenge(opening.scope, opening.id);
    }
  }
}

async function ensureChallenge(
  { id, scope, accountId, signal }: Opening,
  key: ImInstallationKey,
  { platform, appVersion }: { platform: string; appVersion: string },
): Promise<PendingChallenge> {
  const known = pendingChallenges.get(scope);
  // Takes over a known challenge under this operation's id, so the earlier operation can no longer
  // drop it. Platform and app version stay as they were.
  const pending = known
    ? { ...known, operationId: id }
    : {
        operationId: id,
        challenge: unwrapInstallationResponse(
          await apiClient.post<PendingChallenge['challenge']>(
            '/v1/im/installations/challenges',
            { platform, app_version: appVersion, public_key_jwk: key.publicJwk },
            accountOptions(accountId, signal),
          ),
        ),
        registrationIdempotencyKey: createRandomId(),
        platform,
        appVersion,
      };
  // Checked before storing, so a canceled attempt neither saves a challenge nor takes one over
  // from its successor.
  throwIfCanceled(signal, CANCELED);
  pendingChallenges.set(scope, pending);
  return pending;
}

async function sendRegistration(
  { accountId, signal }: Opening,
  key: ImInstallationKey,
  { challenge, registrationIdempotencyKey, platform, appVersion }: PendingChallenge,
): Promise<ImInstallation> {
  const body = {
    platform,
    app_version: appVersion,
    public_key_jwk: key.publicJwk,
    challenge_id: challenge.challenge_id,
  };
  // The proof is made when the request is sent, because it covers the method, the URL and the
  // token. The idempotency key stays the same across repeats.
  const options = accountOptions(accountId, signal, async (method, url, accessToken) => ({
    'Idempotency-Key': registrationIdempotencyKey,
    DPoP: await createDpopProof(key, { method, url, accessToken, nonce: challenge.nonce }),
  }));
  const reply = await apiClient.post('/v1/im/installations', body, options);
  throwIfCanceled(signal, CANCELED);
  return parseImInstallation(unwrapInstallationResponse(reply));
}

/** Only a token of this account may register its device. With any other, the request fails. */
function accountOptions(
  accountId: string,
  signal: AbortSignal,
  addHeaders: (method: string, url: string, accessToken: string) => Promise<Record<string, string>> = async () => ({}),
): RequestOptions {
  return {
    signal,
    // Checks the token handed over for this request, so a change of account after the options were
    // built is still noticed.
    async headers({ method, url, accessToken }) {
      if (!accessToken) throw new Error('Messages requires an authenticated session.');
      assertImAccountToken(accessToken, accountId);
      return addHeaders(method, url, accessToken);
    },
  };
}

/**
 * Without an operation id, removes whatever the scope holds. The idempotency key goes with it, so
 * the next registration counts as a new one.
 */
function dropChallenge(scope: string, operationId?: string): void {
  const pending = pendingChallenges.get(scope);
  if (operationId === undefined || pending?.operationId === operationId) pendingChallenges.delete(scope);
}

export function unwrapInstallationResponse<Data>(envelope: ApiEnvelope<Data>): Data {
  // A success without data counts as a failure too, and gets the general code and no HTTP status.
  if (envelope.success && envelope.data !== undefined) return envelope.data;
  const error = envelope.success ? undefined : envelope.error;
  throw new ImInstallationError(
    error?.code ?? 'INSTALLATION_FAILED',
    error?.message ?? 'This device could not be registered for Messages.',
    error?.httpStatus,
  );
}
