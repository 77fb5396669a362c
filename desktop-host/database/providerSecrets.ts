import { errorMessage } from '../../common/errorMessage';
import type { StringEncryption } from '../platform/platform';

export class ProviderSecretStorageUnavailableError extends Error {
  override name = 'ProviderSecretStorageUnavailableError';

  constructor(message = 'Operating-system credential encryption is unavailable') {
    super(message);
  }
}

/**
 * Returns whether the system can protect secrets. On Linux this requires a secret service, because other backends store
 * the key beside the data.
 */
export function isOsEncryptionUsable(encryption: StringEncryption, platform: string = process.platform): boolean {
  return encryption.isAvailable && (platform !== 'linux' || encryption.backend === 'secret_service');
}

/** Returns lowercase hex. An empty secret stays empty and needs no encryption. */
export function encryptProviderSecret(
  secret: string | null | undefined,
  encryption: StringEncryption,
  platform?: string,
): string {
  if (!secret) return '';
  if (!isOsEncryptionUsable(encryption, platform)) throw new ProviderSecretStorageUnavailableError();
  return encryption.encrypt(secret).toString('hex');
}

export function decryptProviderSecret(hex: string, encryption: StringEncryption, platform?: string): string {
  if (!hex) return '';
  if (!isOsEncryptionUsable(encryption, platform)) throw new ProviderSecretStorageUnavailableError();
  try {
    return encryption.decrypt(Buffer.from(hex, 'hex'));
  } catch (error) {
    const reason = errorMessage(error);
    throw new ProviderSecretStorageUnavailableError(`Stored provider credential could not be decrypted: ${reason}`);
  }
}
