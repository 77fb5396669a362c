import { MarkdownContent } from '../../../../render/markdown/MarkdownContent';

interface CommunityTextProps {
  text: string;
  /** In px. */
  fontSize?: number;
  /** Whether the text is still growing. */
  isStreaming?: boolean;
}

/**
 * Text written by a stranger. Nothing in it loads automatically, because that would reveal to the writer who reads it.
 * No URL counts as known here, so images load only after a click, and links show a globe.
 */
export function CommunityText({ text, fontSize = 14, isStreaming = false }: CommunityTextProps) {
  return (
    <div dir="auto">
      <MarkdownContent
        content={text}
        fontSize={fontSize}
        codeActions="portable"
        allowLocalImages={false}
        artifactCards={false}
        streamingEffect={isStreaming ? 'soft' : undefined}
      />
    </div>
  );
}
