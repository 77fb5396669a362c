import type { PastedBlock } from '../../foundation/records/pastedBlock';
import type { SelectedImageStyle } from '../../render/imageStyles/imageStyle';

/** Returns the style as the first block of a message. */
export function buildImageStylePromptBlock(
  style: SelectedImageStyle,
  hasReferenceImage = false,
): { text: string; block: PastedBlock } {
  const text = `[Image style]\n${style.directive.trim()}`;
  return {
    text,
    block: {
      id: `image-style-${style.id}`,
      start: 0,
      end: text.length,
      language: 'Image style',
      lineCount: text.split(/\r\n|\r|\n/).length,
      charCount: text.length,
      origin: 'image-style',
      label: style.label,
      imageStyleId: style.id,
      imageAspectRatio: style.aspectRatio,
      imageReferenceCount: hasReferenceImage ? 1 : 0,
    },
  };
}
