import type { Attachment } from '../../foundation/records/attachment';
import type { Message } from '../../foundation/records/message';
import { isImageAttachment } from './buildMultimodalContent';

/** With more than these, some providers take no picture of over 2,000 px, and ours have up to 2,048. */
const MAX_IMAGES = 20;
/** As characters of their addresses. Some providers refuse requests of more than 20 MB. */
const MAX_TOTAL_LENGTH = 16_000_000;

/** The pictures that travel with a request: those of the latest question, and earlier ones from the end as far as there is room. */
export function chooseSentImages(messages: readonly Message[]): ReadonlySet<Attachment> {
  const questions = messages.filter(({ role }) => role === 'user').toReversed();
  const images = questions.flatMap(({ attachments }) => attachments.filter(isImageAttachment));
  const latestCount = questions[0]?.attachments.filter(isImageAttachment).length ?? 0;
  let totalLength = 0;
  const end = images.findIndex(({ url }, index) => {
    totalLength += url.length;
    return index >= latestCount && (index >= MAX_IMAGES || totalLength > MAX_TOTAL_LENGTH);
  });
  return new Set(end < 0 ? images : images.slice(0, end));
}
