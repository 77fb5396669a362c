import { useLayoutEffect, useMemo, useRef } from 'react';
import { useMathTypesetterReady } from '../../render/markdown/mathTypesetter';
import { renderMarkdown } from '../../render/markdown/renderMarkdown';
import { fitToWidth } from '../export/fitToWidth';
import './ShareCardBody.css';

/** Renders Markdown for an image or for paper, in the colours of the card or document around it. */
export function ShareCardBody({ markdown, fontSize }: { markdown: string; fontSize: number }) {
  const body = useRef<HTMLDivElement>(null);
  const isMathReady = useMathTypesetterReady();
  // biome-ignore lint/correctness/useExhaustiveDependencies: formulas look different once they can be typeset
  const html = useMemo(
    () => ({ __html: renderMarkdown(markdown, { allowRemoteImages: false }) }),
    [markdown, isMathReady],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: another text has other formulas and tables
  useLayoutEffect(() => {
    const { current } = body;
    if (!current) return;
    const fit = () => fitAgain(current);
    // The width depends on the card's theme, and that of formulas also on fonts that may still be loading.
    const size = new ResizeObserver(fit);
    size.observe(current);
    document.fonts.addEventListener('loadingdone', fit);
    return () => {
      size.disconnect();
      document.fonts.removeEventListener('loadingdone', fit);
    };
  }, [html]);

  return (
    <div
      ref={body}
      className="share-card-body"
      style={{ fontSize }}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: the renderer escapes the text
      dangerouslySetInnerHTML={html}
    />
  );
}

function fitAgain(body: HTMLElement): void {
  for (const block of body.querySelectorAll('.md-table-scroll, .math-block')) block.removeAttribute('style');
  fitToWidth(body);
}
