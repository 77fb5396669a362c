import { type CSSProperties, memo, useMemo } from 'react';
import { MarkdownContent } from '../markdown/MarkdownContent';
import { useMessageFontSize } from '../markdown/messageFontSize';
import { splitSettledArtifactSegments, splitStreamingArtifactSegments } from '../markdown/syntax/artifactFences';
import { InlineArtifactPreview } from './drawings/InlineArtifactPreview';
import { ImageGenerationPlaceholder } from './ImageGenerationPlaceholder';
import './TextBlockView.css';

interface TextBlockViewProps {
  text: string;
  /** Whether this text is being written now. */
  activelyStreaming: boolean;
  /** Whether the text was cut off. */
  isCutOff?: boolean;
  artifactCards?: boolean;
  /** The number of fences in earlier texts of the reply. */
  fenceIndexBase?: number;
  messageId?: string;
  conversationId?: string;
}

/** Renders a text of a reply. Drawings and diagrams are shown where they were written. */
export const TextBlockView = memo(function TextBlockView(props: TextBlockViewProps) {
  const { text, activelyStreaming, isCutOff, artifactCards = false, fenceIndexBase = 0 } = props;
  const { messageId, conversationId } = props;
  const fontSize = useMessageFontSize();
  const hasPreviews = artifactCards && messageId !== undefined && conversationId !== undefined;
  const segments = useMemo(() => {
    const split = activelyStreaming ? splitStreamingArtifactSegments : splitSettledArtifactSegments;
    return (hasPreviews && split(text, fenceIndexBase)) || [{ kind: 'markdown' as const, text, fenceIndexBase }];
  }, [text, fenceIndexBase, activelyStreaming, hasPreviews]);

  return (
    <div className="qv-reply-text" style={{ '--md-font-size': `${fontSize}px` } as CSSProperties}>
      {segments.map((segment, index) => {
        const isLast = index === segments.length - 1;
        if (segment.kind === 'markdown') {
          return (
            <MarkdownContent
              // biome-ignore lint/suspicious/noArrayIndexKey: a text only grows at its end
              key={`text-${index}`}
              content={segment.text}
              fontSize={fontSize}
              fenceIndexBase={segment.fenceIndexBase}
              streamingEffect={activelyStreaming && isLast ? 'soft' : undefined}
              isCutOff={isCutOff && isLast}
              allowRemoteLinkIcons
              isGradual
              artifactCards={artifactCards}
              artifactStreaming={activelyStreaming}
              // Only a whole text can be wrapped in a fence. A part of it may begin with an example in Markdown.
              unwrapOuterMarkdownFence={segments.length === 1}
            />
          );
        }
        const { occurrence } = segment;
        if (!occurrence.closed || !messageId || !conversationId) {
          return <ImageGenerationPlaceholder key={occurrence.fenceIndex} />;
        }
        return (
          <InlineArtifactPreview
            key={occurrence.fenceIndex}
            occurrence={occurrence}
            messageId={messageId}
            conversationId={conversationId}
          />
        );
      })}
    </div>
  );
});
