import { errorMessage } from '../../../common/errorMessage';
import { isSecureStorageError } from '../../foundation/account/isSecureStorageError';
import { t } from '../../i18n/translate';

/**
 * Returns a message if this machine, or the local cloud on it, can't store the account or its session. Otherwise null.
 */
export function explainStorageFailure(error: unknown): string | null {
  return isSecureStorageError(error) ? t('desktop.recovery.secure_storage_body') : explainFullDisk(error);
}

/** Returns a message if the disk is full, otherwise null. The message is short enough to replace a QR code. */
export function explainFullDisk(error: unknown): string | null {
  return /ENOSPC|EDQUOT|disk is full/.test(errorMessage(error)) ? t('auth.email.error_disk_full') : null;
}
