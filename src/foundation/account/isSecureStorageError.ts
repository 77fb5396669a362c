import { errorMessage } from '../../../common/errorMessage';

/** Parts of the host's error messages if it can't encrypt or decrypt sessions and keys. */
const SECURE_STORAGE_ERRORS = [
  'Operating-system credential encryption is unavailable',
  'Stored provider credential could not be decrypted',
  'OS-backed encryption is unavailable',
  'Encrypted session could not be unlocked',
];

/** Returns whether the system's credential service caused the error. Trying again doesn't help then. */
export function isSecureStorageError(error: unknown): boolean {
  const message = errorMessage(error);
  return SECURE_STORAGE_ERRORS.some((known) => message.includes(known));
}
