import { createRecordStore } from '../../foundation/device/createRecordStore';
import { encodeBase64Url, sha256 } from '../../foundation/digests';
import { nowIso } from '../../foundation/ids';
import { throwIfCanceled } from './throwIfCanceled';

const CANCELED = 'Messages installation was canceled.';

/** Keep this order: the proof and the thumbprint are computed from the serialized text. */
interface PublicJwk {
  kty: 'EC';
  crv: 'P-256';
  x: string;
  y: string;
}

/**
 * The key with which this installation signs its requests. The private half can't be exported from the browser's store.
 */
export interface ImInstallationKey {
  id: string;
  privateKey: CryptoKey;
  publicKey: CryptoKey;
  publicJwk: PublicJwk;
  publicKeyThumbprint: string;
  createdAt: string;
  /** Set once the cloud has accepted the key. */
  installationId?: string;
  registeredAt?: string;
}

const records = createRecordStore({
  database: 'quorvanel-im-installations',
  store: 'signing-keys',
  unavailable: 'Secure installation storage is unavailable in this browser.',
});

export const imInstallationKeyStore = {
  load: (id: string) => records.read(async (keys) => ((await keys.get(id)) as ImInstallationKey | undefined) ?? null),

  save: (key: ImInstallationKey) =>
    records.write(async (keys) => {
      await keys.put(key);
    }),

  remove: (id: string) => records.write((keys) => keys.delete(id)),

  /** Deletes the key unless it was registered in the meantime. Resolves to whether it was deleted. */
  removeIfMatches: (key: ImInstallationKey) =>
    records.write(async (keys) => {
      const stored = (await keys.get(key.id)) as ImInstallationKey | undefined;
      const isSame =
        stored?.publicKeyThumbprint === key.publicKeyThumbprint &&
        stored.installationId === key.installationId &&
        stored.registeredAt === key.registeredAt;
      if (isSame) await keys.delete(key.id);
      return isSame;
    }),
};

type ImInstallationKeyStore = typeof imInstallationKeyStore;

/**
 * Resolves to the key for this account and cloud, after creating it if necessary. Two windows that call this at once
 * get the same key.
 */
export async function ensureImInstallationKey(
  accountId: string,
  apiBaseUrl: string,
  store: ImInstallationKeyStore = imInstallationKeyStore,
  locks: Pick<LockManager, 'request'> | undefined = globalThis.navigator?.locks,
  signal?: AbortSignal,
): Promise<ImInstallationKey> {
  throwIfCanceled(signal, CANCELED);
  const id = `deployment:${originOf(apiBaseUrl)}:account:${accountId}`;

  async function loadUsable(): Promise<ImInstallationKey | null> {
    const key = await store.load(id);
    throwIfCanceled(signal, CANCELED);
    if (key?.privateKey.extractable) throw new Error('Stored installation key is extractable.');
    return key;
  }

  async function loadOrCreate(): Promise<ImInstallationKey> {
    throwIfCanceled(signal, CANCELED);
    const known = await loadUsable();
    if (known) return known;
    const key = await createKey(id);
    await persistImInstallationKey(store, key, signal);
    return key;
  }

  const known = await loadUsable();
  if (known) return known;
  return locks
    ? locks.request(`quorvanel:im-installation-key:${id}`, { mode: 'exclusive' }, loadOrCreate)
    : loadOrCreate();
}

export async function persistImInstallationKey(
  store: ImInstallationKeyStore,
  key: ImInstallationKey,
  signal?: AbortSignal,
): Promise<void> {
  throwIfCanceled(signal, CANCELED);
  await store.save(key);
  if (!signal?.aborted) return;
  // The caller has cancelled, and will never use this key.
  await store.removeIfMatches(key);
  throwIfCanceled(signal, CANCELED);
}

export function originOf(url: string): string {
  return new URL(url).origin.toLowerCase();
}

async function createKey(id: string): Promise<ImInstallationKey> {
  const pair = await crypto.subtle.generateKey({ name: 'ECDSA', namedCurve: 'P-256' }, false, ['sign', 'verify']);
  if (!pair.privateKey) throw new Error('WebCrypto did not create an EC key pair.');
  if (pair.privateKey.extractable) throw new Error('Installation private key must be non-extractable.');
  const { kty, crv, x, y } = await crypto.subtle.exportKey('jwk', pair.publicKey);
  if (kty !== 'EC' || crv !== 'P-256' || !x || !y) {
    throw new Error('Installation key is not an EC P-256 public key.');
  }
  return {
    id,
    privateKey: pair.privateKey,
    publicKey: pair.publicKey,
    publicJwk: { kty, crv, x, y },
    publicKeyThumbprint: encodeBase64Url(await sha256(JSON.stringify({ crv, kty, x, y }))),
    createdAt: nowIso(),
  };
}
