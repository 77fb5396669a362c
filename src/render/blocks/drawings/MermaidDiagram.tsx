/*
 * Turns the text of a diagram into SVG and puts it into the page, after `guardDiagram` has held
 * back unknown images. An effect draws again when the text, the theme, the streaming state or a
 * needed width changes, and drops results that have become outdated. Until the first success a
 * waiting text is shown; later failures during streaming leave the last drawing in place.
 */
import { type SyntheticEvent, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { errorMessage } from '../../../../common/errorMessage';
import { useLocale } from '../../../i18n/localeStore';
import { KnownAddressesContext } from '../../markdown/knownAddresses';
import { growAboveReader } from './growAboveReader';
import { guardDiagram } from './guardDiagram';
import { fillsWidth, renderDiagram } from './renderDiagram';
import { useContentWidth } from './useContentWidth';
import { useIsDarkTheme } from './useIsDarkTheme';
import './MermaidDiagram.css';

/**
 * Each change of the text restarts this pause. With a new piece every 100 ms, nothing is drawn
 * until the stream pauses or ends.
 */
const STREAMING_PAUSE_MS = 300;

interface MermaidDiagramProps {
  content: string;
  /** The text may still grow, so errors in it aren't shown yet. */
  streaming: boolean;
}

export function MermaidDiagram({ content, streaming }: MermaidDiagramProps) {
  const { t } = useLocale();
  const isDark = useIsDarkTheme();
  const [svg, setSvg] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);
  const waiting = useRef<HTMLSpanElement>(null);
  const text = content.trim();
  const needsWidth = fillsWidth(text);
  const [width, observeWidth] = useContentWidth(needsWidth);
  const known = useContext(KnownAddressesContext);
  // URLs that the user has released by a click. They stay released when the diagram is drawn
  // again.
  const [shownImages, setShownImages] = useState<readonly string[]>([]);
  const guarded = useMemo(
    () => svg && guardDiagram(svg, { has: (url) => shownImages.includes(url) || known.has(url) }),
    [svg, known, shownImages],
  );

  // Held images come from an HTML string and can't have React handlers, so the wrapper looks for
  // the nearest `data-image` around the target.
  function showImage({ target }: SyntheticEvent) {
    const image = target instanceof Element && target.closest<SVGElement>('[data-image]')?.dataset.image;
    if (image) setShownImages([...shownImages, image]);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: the colours of a diagram depend on the theme
  useEffect(() => {
    // Clearing the timer can't stop a rendering that has begun, so its result is ignored by this
    // flag.
    let isCurrent = true;
    async function draw() {
      const result = await renderDiagram(text, { width: width ?? undefined }).then(
        (drawn) => ({ drawn, failure: null }),
        (failure: unknown) => ({ drawn: null, failure: errorMessage(failure) }),
      );
      if (!isCurrent || (result.failure !== null && streaming)) return;
      const show = () => {
        if (result.drawn !== null) setSvg(result.drawn);
        setError(result.failure);
      };
      // The marker exists only in the waiting view, so just the step from there is compensated.
      // `flushSync` is needed because `growAboveReader` measures the new height right after the
      // callback.
      const figure = waiting.current?.closest('figure');
      if (figure) growAboveReader(figure, () => flushSync(show));
      else show();
    }
    if (!text) setError(null);
    // A Gantt chart waits until its width is measured. That works because the waiting view carries
    // `observeWidth` too.
    const canDraw = text !== '' && (!needsWidth || width !== null);
    const timer = canDraw ? setTimeout(draw, streaming ? STREAMING_PAUSE_MS : 0) : undefined;
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [text, streaming, isDark, needsWidth, width]);

  if (error !== null && !streaming) {
    return (
      <div className="qv-diagram-error selectable">
        <strong>{t('artifact.mermaid.error')}</strong>
        <pre>{error}</pre>
      </div>
    );
  }
  if (guarded !== null) {
    return (
      // biome-ignore lint/a11y/noStaticElementInteractions: the buttons are inside the diagram
      <div
        ref={observeWidth}
        className="qv-diagram"
        onClick={showImage}
        onKeyDown={(event) => event.key === 'Enter' && showImage(event)}
        // biome-ignore lint/security/noDangerouslySetInnerHtml: the renderer's strict mode removes scripts and handlers
        dangerouslySetInnerHTML={{ __html: guarded }}
      />
    );
  }
  return (
    <div ref={observeWidth} className="qv-diagram-waiting">
      <span ref={waiting} />
      {t('artifact.mermaid.waiting')}
    </div>
  );
}
