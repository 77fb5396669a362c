import { errorMessage } from '../../common/errorMessage';
import { parseStoredFileUrl } from '../../common/storedFileUrl';
import type { MainWindowLeaseGuard } from '../mainWindowLease';
import type { SchemeHandler } from '../platform/platform';
import type { SenderChecks } from '../senderChecks';
import type { DatabaseService } from './databaseService';
import { readFile } from './messageFiles';

/** The host in the private URLs of the files. */
export const FILES_HOST = 'files';

/**
 * Serves the files of messages. Like the channels of the database, only to the document of the main window, and only
 * while it is authorized for the account.
 */
export function createFileHandler(host: {
  senderChecks: Pick<SenderChecks, 'captureTrustedMainLease'>;
  mainLease: MainWindowLeaseGuard;
  databaseService: Pick<DatabaseService, 'getDb'>;
}): SchemeHandler {
  return async (request, sender) => {
    try {
      if (!sender) throw new Error('Stored files are available only to the main document');
      const lease = host.senderChecks.captureTrustedMainLease(sender);
      host.mainLease.assertAuthorized(lease.senderId);
    } catch (error) {
      return new Response(errorMessage(error), { status: 403 });
    }
    const place = parseStoredFileUrl(request.url);
    const file = place && readFile(host.databaseService.getDb(), place);
    if (!file?.url.startsWith('data:')) return new Response('Not found', { status: 404 });
    return new Response(decodeDataUrl(file.url), {
      headers: {
        // Only images are shown as they are. The pages read the content of all other files.
        'content-type': /^image\/[\w.+-]+$/.test(file.mime_type) ? file.mime_type : 'application/octet-stream',
        'x-content-type-options': 'nosniff',
        'content-security-policy': "default-src 'none'; sandbox",
        'access-control-allow-origin': '*',
        'cache-control': 'no-store',
      },
    });
  };
}

function decodeDataUrl(url: string): Buffer<ArrayBuffer> {
  const comma = url.indexOf(',');
  const content = url.slice(comma + 1);
  return url.slice(0, comma).endsWith(';base64')
    ? Buffer.from(content, 'base64')
    : Buffer.from(decodeURIComponent(content));
}
