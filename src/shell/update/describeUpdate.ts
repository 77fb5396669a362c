/*
 * Turns the update state into localized text: a message for the phase, with a version where one is
 * passed, and a download size. `describeUpdate` hands the error phase on to `describeUpdateError`,
 * which picks the message by error code.
 */
import type { UpdateState } from '../../../common/bridge/bridgeTypes';
import { formatDecimal } from '../../i18n/formatDecimal';
import { t } from '../../i18n/translate';

const KIB = 1_024;
const MIB = KIB * KIB;

export function describeUpdate({ phase, currentVersion, availableVersion = '', errorCode }: UpdateState): string {
  switch (phase) {
    case 'checking':
      return t('desktop.update.checking');
    case 'available':
      return t('desktop.update.available', { version: availableVersion });
    case 'downloading':
      return t('desktop.update.downloading');
    case 'downloaded':
      return t('desktop.update.ready', { version: availableVersion });
    case 'up-to-date':
      return t('desktop.update.up_to_date', { version: currentVersion });
    case 'error':
      return describeUpdateError(errorCode);
    case 'unsupported':
      return t('desktop.update.unsupported');
    case 'idle':
      return t('desktop.update.description');
    default:
      // Stops compiling if `UpdateState` gets a phase that has no case here.
      return phase satisfies never;
  }
}

function describeUpdateError(code: UpdateState['errorCode']): string {
  switch (code) {
    case 'network':
      return t('desktop.update.error.network');
    case 'invalid-release':
      return t('desktop.update.error.invalid_release');
    case 'download':
      return t('desktop.update.error.download');
    // Also covers an error without a code.
    default:
      return t('desktop.update.error.unknown');
  }
}

/** Returns an empty string while the size is unknown. */
export function formatUpdateBytes(bytes: number | undefined): string {
  if (!bytes || bytes < 0) return '';
  // Whole numbers only: 1,536 bytes become "2 KB", and fewer than 512 become "0 KB".
  if (bytes < MIB) return `${Math.round(bytes / KIB)} KB`;
  // 5,767,168 bytes are passed on as 5.5 with a 1; from 10 MB, the second argument is 0.
  return `${formatDecimal(bytes / MIB, bytes < 10 * MIB ? 1 : 0)} MB`;
}
