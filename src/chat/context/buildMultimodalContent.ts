import { attachmentKind } from '../../../common/attachmentKind';
import type { Attachment } from '../../foundation/records/attachment';
import type { ContentPart } from '../../foundation/records/llmProvider';

interface MultimodalOptions {
  includeImages?: boolean;
  includePDFs?: boolean;
}

/** Returns the attachments that the model can read, followed by the text, or only the text if there are none. */
export function buildMultimodalContent(
  text: string,
  attachments: readonly Attachment[],
  { includeImages = true, includePDFs = false }: MultimodalOptions = {},
): string | ContentPart[] {
  const parts = attachments.flatMap((attachment): ContentPart[] => {
    const { url, mimeType, fileName, sizeBytes } = attachment;
    const kind = attachmentKind(mimeType, fileName);
    switch (kind) {
      case 'image':
        return includeImages && isImageAttachment(attachment) ? [{ type: 'image', url, mimeType }] : [];
      case 'pdf':
        if (!includePDFs || !isReadablePdf(attachment)) return [];
        return [{ type: 'file', url, fileName, mimeType: 'application/pdf', sizeBytes }];
      case 'file':
        return [];
      default:
        return kind satisfies never;
    }
  });
  if (parts.length === 0) return text;
  return text.trim() ? [...parts, { type: 'text', text }] : parts;
}

/**
 * Any other image type would make providers reject the whole conversation. The composer attaches only these, but images
 * can also come from elsewhere.
 */
const MODEL_IMAGE_TYPES = /^image\/(?:png|jpe?g|gif|webp)$/i;

export function isImageAttachment({ mimeType, url }: Attachment): boolean {
  return MODEL_IMAGE_TYPES.test(mimeType) && (url.startsWith('data:') || url.startsWith('https:'));
}

export function isReadablePdf({ mimeType, fileName, url }: Attachment): boolean {
  return /^(data:|blob:|https?:\/\/)/i.test(url) && attachmentKind(mimeType, fileName) === 'pdf';
}
