import { errorMessage } from '../../../common/errorMessage';

/** By these one knows the failures of the host, which keeps sessions and keys encrypted. */
const SECURE_STORAGE_ERRORS = [
  'Operating-system credential encryption is unavailable',
  'Stored provider credential could not be decrypted',
  'OS-backed encryption is unavailable',
  'Encrypted session could not be unlocked',
];

/** Whether the credential service of the system is in the way, which no second try changes. */
export function isSecureStorageError(error: unknown): boolean {
  const message = errorMessage(error);
  return SECURE_STORAGE_ERRORS.some((known) => message.includes(known));
}
