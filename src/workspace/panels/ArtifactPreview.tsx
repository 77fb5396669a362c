/*
 * Chooses the renderer for an artifact's text by its type. HTML and Mermaid renderers are told
 * whether the text is still streaming and deal with that themselves, while an SVG is held back
 * here until its text is complete.
 */
import { useMemo } from 'react';
import type { OpenArtifact } from '../../chat/chatState';
import { useLocale } from '../../i18n/localeStore';
import { HtmlArtifactPreview } from '../../render/blocks/drawings/HtmlArtifactPreview';
import { MermaidDiagram } from '../../render/blocks/drawings/MermaidDiagram';
import { SvgPreviewFrame } from '../../render/blocks/drawings/SvgPreviewFrame';
import { sanitizeSvg } from '../../render/blocks/drawings/sanitizeSvg';
import { MarkdownContent } from '../../render/markdown/MarkdownContent';

interface ArtifactPreviewProps {
  type: OpenArtifact['type'];
  title: string;
  text: string;
  isStreaming: boolean;
}

export function ArtifactPreview({ type, title, text, isStreaming }: ArtifactPreviewProps) {
  switch (type) {
    case 'html':
      return <HtmlArtifactPreview html={text} streaming={isStreaming} />;
    case 'svg':
      return <SvgArtifactPreview text={text} title={title} isStreaming={isStreaming} />;
    case 'mermaid':
      return <MermaidDiagram content={text} streaming={isStreaming} />;
    case 'markdown':
      return (
        <div className="qv-artifact-document">
          <MarkdownContent content={text} codeActions="portable" isGradual />
        </div>
      );
    // Reached by types that have no preview. A new case here also needs its type in `offeredTabs`
    // of the viewer, or its tab won't be offered.
    default:
      return null;
  }
}

function SvgArtifactPreview({ text, title, isStreaming }: Omit<ArtifactPreviewProps, 'type'>) {
  const { t } = useLocale();
  // Null stands for two states: the text is still arriving, or the sanitizer gave no drawing. The
  // message below tells them apart by `isStreaming`. Waiting also avoids sanitizing half a drawing
  // at each new piece of text.
  const svg = useMemo(() => (isStreaming ? null : sanitizeSvg(text)), [text, isStreaming]);
  if (svg === null) {
    const message = isStreaming ? t('artifact.card.generating') : t('artifact.inline.error');
    return <p className="qv-side-panel-note">{message}</p>;
  }
  return (
    // Always light: drawings are made for white paper, and black lines would be invisible on a dark page.
    <div className="qv-artifact-drawing" data-theme="light">
      <SvgPreviewFrame svg={svg} title={title} />
    </div>
  );
}
