import { MarkdownContent } from '../../../../render/markdown/MarkdownContent';

interface CommunityTextProps {
  text: string;
  /** In px. */
  fontSize?: number;
  /** It still grows. */
  isStreaming?: boolean;
}

/**
 * What a stranger wrote. Nothing in it loads by itself, or the writer would learn who reads it: no address counts as
 * known here, so pictures wait for a press and links show the globe.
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
