import type { UpdateState } from '../../common/bridge/payloads';
import { errorMessage } from '../../common/errorMessage';

const NETWORK = /ENOTFOUND|ECONN|ETIMEDOUT|network|net::|ERR_INTERNET|ERR_NETWORK|HTTP 5\d\d/i;
const INVALID_RELEASE = /sha512|checksum|signature|yaml|update info|invalid version|ERR_UPDATER_INVALID/i;

export function classifyUpdateError(error: unknown, isDownload: boolean): NonNullable<UpdateState['errorCode']> {
  const message = errorMessage(error);
  if (NETWORK.test(message)) return 'network';
  if (INVALID_RELEASE.test(message)) return 'invalid-release';
  return isDownload ? 'download' : 'unknown';
}
