import { isStoredFileUrl } from '../../../common/storedFileUrl';
import type { Attachment } from '../../foundation/records/attachment';
import type { Message } from '../../foundation/records/message';
import { isImageAttachment } from './buildMultimodalContent';

/** With more images than this, some providers reject those over 2,000 px, and ours have up to 2,048. */
const MAX_IMAGES = 20;
/** The total length of the image URLs, in characters. Some providers reject requests of more than 20 MB. */
const MAX_TOTAL_LENGTH = 16_000_000;

/**
 * Returns the images to send with a request: all of the latest question, then earlier ones, newest first, within the
 * limits.
 */
export function chooseSentImages(messages: readonly Message[]): ReadonlySet<Attachment> {
  const questions = messages.filter(({ role }) => role === 'user').toReversed();
  const images = questions.flatMap(({ attachments }) => attachments.filter(isImageAttachment));
  const latestCount = questions[0]?.attachments.filter(isImageAttachment).length ?? 0;
  let totalLength = 0;
  const end = images.findIndex(({ url, sizeBytes }, index) => {
    totalLength += isStoredFileUrl(url) ? (sizeBytes * 4) / 3 : url.length;
    return index >= latestCount && (index >= MAX_IMAGES || totalLength > MAX_TOTAL_LENGTH);
  });
  return new Set(end < 0 ? images : images.slice(0, end));
}
