import { isPdfAttachment } from '../../foundation/attachments/attachmentLimits';
import type { Attachment } from '../../foundation/records/attachment';
import type { ContentPart } from '../../foundation/records/llmProvider';

interface MultimodalOptions {
  includeImages?: boolean;
  includePDFs?: boolean;
}

/** The attachments that the model can take, followed by the text; just the text when there are none. */
export function buildMultimodalContent(
  text: string,
  attachments: readonly Attachment[],
  { includeImages = true, includePDFs = false }: MultimodalOptions = {},
): string | ContentPart[] {
  const parts = attachments.flatMap((attachment): ContentPart[] => {
    const { url, mimeType, fileName, sizeBytes } = attachment;
    if (includeImages && isImageAttachment(attachment)) return [{ type: 'image', url, mimeType }];
    if (!includePDFs || !isReadablePdf(attachment)) return [];
    return [{ type: 'file', url, fileName, mimeType: 'application/pdf', sizeBytes }];
  });
  if (parts.length === 0) return text;
  return text.trim() ? [...parts, { type: 'text', text }] : parts;
}

export function isImageAttachment({ mimeType, url }: Attachment): boolean {
  return mimeType.startsWith('image/') && (url.startsWith('data:') || url.startsWith('https:'));
}

export function isReadablePdf({ mimeType, fileName, url }: Attachment): boolean {
  return /^(data:|blob:|https?:\/\/)/i.test(url) && isPdfAttachment({ type: 'file', name: fileName }, mimeType);
}
