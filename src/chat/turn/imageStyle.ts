import type { Message } from '../../foundation/records/message';
import type { PastedBlock } from '../../foundation/records/pastedBlock';
import { isImageAttachment } from '../context/buildMultimodalContent';
import { stripHiddenPastedBlocks } from '../context/pastedBlocks';

/** The image size for each aspect ratio of an image style, in pixels. */
export const IMAGE_STYLE_SIZES: Readonly<Record<string, string>> = {
  '1:1': '1024x1024',
  '2:3': '1024x1536',
  '3:4': '1008x1344',
  '4:3': '1344x1008',
  '4:5': '1024x1280',
};

/** Returns the request options for the message's image style, or none if it has no style. */
export function imageStyleRequestOptions(blocks: readonly PastedBlock[] | null): {
  size?: string;
  maxSourceImages?: number;
} {
  const style = findImageStyle(blocks);
  return style ? { size: IMAGE_STYLE_SIZES[style.imageAspectRatio ?? ''], maxSourceImages: 1 } : {};
}

/** Whether the message's image style needs an image that the message no longer has. */
export function imageStyleNeedsReference({ content, pastedBlocks, attachments }: Message): boolean {
  const style = findImageStyle(pastedBlocks);
  if (!style || attachments.some(isImageAttachment)) return false;
  if (style.imageReferenceCount !== undefined) return style.imageReferenceCount > 0;
  // Older messages have no count. There, a style without any text was always applied to an image.
  return stripHiddenPastedBlocks(content, pastedBlocks).content === '';
}

function findImageStyle(blocks: readonly PastedBlock[] | null): PastedBlock | undefined {
  return blocks?.find((block) => block.origin === 'image-style');
}
