/*
 * Turns diagram text into SVG markup in an effect and shows an error, the last good drawing or a
 * waiting note. A change of text, streaming state or theme cancels the pending drawing and
 * schedules a new one. While the text streams, a failed attempt leaves the previous drawing on
 * screen.
 */
import { useEffect, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { renderDiagram } from './renderDiagram';
import { useIsDarkTheme } from './useIsDarkTheme';
import './MermaidDiagram.css';

const STREAMING_PAUSE_MS = 300;

export interface MermaidDiagramProps {
  content: string;
  /** The text may still grow: mistakes in it are not shown yet. */
  streaming: boolean;
}

export function MermaidDiagram({ content, streaming }: MermaidDiagramProps) {
  const { t } = useLocale();
  const isDark = useIsDarkTheme();
  const [svg, setSvg] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);
  const text = content.trim();

  // biome-ignore lint/correctness/useExhaustiveDependencies: a drawing takes its colours from the theme
  useEffect(() => {
    // Clearing the timer doesn't stop a drawing that has already begun. The cleanup resets this
    // flag, so that a late result for older text is dropped.
    let isCurrent = true;
    async function draw() {
      try {
        const drawn = await renderDiagram(text);
        if (!isCurrent) return;
        setSvg(drawn);
        setError(null);
      } catch (failure) {
        if (isCurrent && !streaming) setError(failure instanceof Error ? failure.message : String(failure));
      }
    }
    if (!text) setError(null);
    // Each change restarts the pause: while streaming, a drawing begins only after 300 ms without
    // new text.
    const timer = text ? setTimeout(draw, streaming ? STREAMING_PAUSE_MS : 0) : undefined;
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [text, streaming, isDark]);

  if (error !== null && !streaming) {
    return (
      <div className="qv-diagram-error selectable">
        <strong>{t('artifact.mermaid.error')}</strong>
        <pre>{error}</pre>
      </div>
    );
  }
  if (svg !== null) {
    // biome-ignore lint/security/noDangerouslySetInnerHtml: the renderer's strict mode leaves out scripts and handlers
    return <div className="qv-diagram" dangerouslySetInnerHTML={{ __html: svg }} />;
  }
  return (
    <div className="qv-diagram-waiting">
      <span />
      {t('artifact.mermaid.waiting')}
    </div>
  );
}
