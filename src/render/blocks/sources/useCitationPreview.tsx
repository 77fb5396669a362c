import { type MouseEvent, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { Message } from '../../../foundation/records/message';
import { type CitationPreview, CitationPreviewCard } from './CitationPreviewCard';
import { collectWebSources } from './collectWebSources';

const HOVER_DELAY_MS = 300;

/**
 * Shows a preview of the cited page while the pointer rests on a citation. Spread the handlers on the element with the
 * text.
 */
export function useCitationPreview(message: Message) {
  const [preview, setPreview] = useState<CitationPreview | null>(null);
  const timer = useRef<number | undefined>(undefined);
  const { content, contentBlocks } = message;

  const sourceByUrl = useMemo(() => {
    const { sources } = collectWebSources({ contentBlocks });
    return new Map(sources.map((source) => [normalizeCitationUrl(source.url), source]));
  }, [contentBlocks]);

  const hide = useCallback(() => {
    window.clearTimeout(timer.current);
    setPreview(null);
  }, []);

  // When the text changes, the link may move away from its card.
  // biome-ignore lint/correctness/useExhaustiveDependencies: hides the card whenever the content changes
  useEffect(() => hide, [content, hide]);

  useEffect(() => {
    if (!preview) return;
    window.addEventListener('scroll', hide, true);
    return () => window.removeEventListener('scroll', hide, true);
  }, [preview, hide]);

  function onMouseOver(event: MouseEvent) {
    const link = enteredCitation(event);
    if (!link) return;
    window.clearTimeout(timer.current);
    timer.current = window.setTimeout(() => {
      if (!link.isConnected) return;
      const url = link.getAttribute('href') ?? '';
      const source = sourceByUrl.get(normalizeCitationUrl(url)) ?? null;
      setPreview({ url, source, anchorRect: link.getBoundingClientRect() });
    }, HOVER_DELAY_MS);
  }

  return {
    handlers: {
      onMouseOver,
      onMouseOut: (event: MouseEvent) => {
        if (enteredCitation(event)) hide();
      },
    },
    cardElement: preview && <CitationPreviewCard preview={preview} />,
  };
}

/** Returns the citation that the pointer enters or leaves. Ignores moves between the elements inside it. */
function enteredCitation({ target, relatedTarget }: MouseEvent): Element | null {
  const link = target instanceof Element ? target.closest('.md-citation') : null;
  return link && !(relatedTarget instanceof Node && link.contains(relatedTarget)) ? link : null;
}

/** Removes the fragment and the slashes at the end, because models cite the same page with and without them. */
export function normalizeCitationUrl(url: string): string {
  const parsed = URL.parse(url);
  if (parsed) parsed.hash = '';
  return (parsed?.href ?? url).replace(/\/+$/, '');
}
