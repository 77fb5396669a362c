import { memo, useMemo, useRef } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import { TooltipIconButton } from '../../../kit/tooltips/TooltipIconButton';
import type { ArtifactFence } from '../../markdown/syntax/artifactFences';
import { artifactTitle, openArtifactFence } from '../openArtifactFence';
import { useIsTall } from '../useIsTall';
import { MermaidDiagram } from './MermaidDiagram';
import { SvgPreviewFrame } from './SvgPreviewFrame';
import { sanitizeSvg } from './sanitizeSvg';
import { useCopiedPicture } from './useCopiedPicture';
import './InlineArtifactPreview.css';

/** The maximum height of a diagram. The stylesheet has the same number. */
const DIAGRAM_PX = 380;
/** The space below a diagram, including that in the drawing itself. A diagram that lacks only this needn't scroll. */
const SPACE_PX = 32;

interface InlineArtifactPreviewProps {
  /** A closed fence with a drawing or a diagram. */
  occurrence: ArtifactFence;
  conversationId: string;
  messageId: string;
}

export const InlineArtifactPreview = memo(function InlineArtifactPreview(props: InlineArtifactPreviewProps) {
  const { occurrence, conversationId, messageId } = props;
  const { artifact, content } = occurrence;
  const { t } = useLocale();
  const title = artifactTitle(occurrence);
  const [isCut, observe] = useIsTall(DIAGRAM_PX + SPACE_PX);
  // The panel also gets the sanitized drawing, never what the model wrote.
  const shownContent = useMemo(
    () => (artifact.type === 'svg' ? sanitizeSvg(content) : content),
    [artifact.type, content],
  );

  const figure = useRef<HTMLElement>(null);
  const picture = useCopiedPicture(figure, occurrence, title) ?? undefined;
  // What is copied in place of the drawing.
  const source = { 'data-lang': occurrence.infoString, 'data-code': content, 'data-picture': picture };
  if (shownContent === null) {
    return (
      <figure className="qv-inline-artifact-preview is-error" {...source}>
        <figcaption className="qv-visually-hidden">{title}</figcaption>
        {t('artifact.inline.error')}
      </figure>
    );
  }
  return (
    <figure ref={figure} className="qv-inline-artifact-preview" {...source}>
      <figcaption className="qv-visually-hidden">{title}</figcaption>
      {artifact.type === 'svg' ? (
        // Drawings are made for a white background: black lines would be invisible on a dark page.
        <div className="qv-inline-drawing" data-theme="light">
          <SvgPreviewFrame svg={shownContent} title={title} />
        </div>
      ) : (
        <div className={isCut ? 'qv-inline-diagram is-cut' : 'qv-inline-diagram'}>
          <div ref={observe}>
            <MermaidDiagram content={shownContent} streaming={false} />
          </div>
        </div>
      )}
      <TooltipIconButton
        label={t('artifact.inline.open_panel')}
        icon="panelRight"
        className="qv-icon-button qv-inline-artifact-open"
        data-side-panel-exempt
        onClick={() => openArtifactFence({ ...occurrence, content: shownContent }, conversationId, messageId)}
      />
    </figure>
  );
}, isSamePreview);

/** Compares the content, because every update of a streaming reply creates new records of the same fences. */
function isSamePreview(before: InlineArtifactPreviewProps, after: InlineArtifactPreviewProps): boolean {
  return (
    before.messageId === after.messageId &&
    before.occurrence.fenceIndex === after.occurrence.fenceIndex &&
    before.occurrence.content === after.occurrence.content &&
    before.occurrence.infoString === after.occurrence.infoString
  );
}
