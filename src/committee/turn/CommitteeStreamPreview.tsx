import type { CSSProperties } from 'react';
import { useIsTall } from '../../render/blocks/useIsTall';
import { MarkdownContent } from '../../render/markdown/MarkdownContent';

interface CommitteeStreamPreviewProps {
  content: string;
  /** Both in pixels. */
  height?: number;
  fontSize?: number;
}

/** Shows the latest text of a growing answer. Its height is fixed, so that several answers can grow side by side. */
export function CommitteeStreamPreview({ content, height = 168, fontSize = 13 }: CommitteeStreamPreviewProps) {
  const [isCut, observe] = useIsTall(height + 1);
  return (
    <div
      className={isCut ? 'qv-committee-preview is-scrolled' : 'qv-committee-preview'}
      style={{ '--preview-height': `${height}px` } as CSSProperties}
    >
      <div ref={observe}>
        <MarkdownContent
          content={content}
          fontSize={fontSize}
          codeActions="portable"
          streamingEffect="soft"
          isGradual
        />
      </div>
    </div>
  );
}
