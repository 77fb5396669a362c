import { errorMessage } from '../../../common/errorMessage';
import { isSecureStorageError } from '../../foundation/account/isSecureStorageError';
import { t } from '../../i18n/translate';

/** What keeps this machine, or the local cloud on it, from storing the account or its session; null when it isn't that. */
export function explainStorageFailure(error: unknown): string | null {
  return isSecureStorageError(error) ? t('desktop.recovery.secure_storage_body') : explainFullDisk(error);
}

/** Short enough for the place of a QR code. */
export function explainFullDisk(error: unknown): string | null {
  return /ENOSPC|EDQUOT|disk is full/.test(errorMessage(error)) ? t('auth.email.error_disk_full') : null;
}
