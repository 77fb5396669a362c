import { type MouseEvent, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { Message } from '../../../foundation/records/message';
import { type CitationPreview, CitationPreviewCard } from './CitationPreviewCard';
import { collectWebSources } from './collectWebSources';

const HOVER_DELAY_MS = 300;

/** Shows the page behind a citation while the pointer rests on it. The handlers go on the element with the text. */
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

  // A text that changes may move the link away from under its card.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is the change that counts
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

/** The citation whose edge the pointer crosses; moves between the elements inside it don't count. */
function enteredCitation({ target, relatedTarget }: MouseEvent): Element | null {
  const link = target instanceof Element ? target.closest('.md-citation') : null;
  return link && !(relatedTarget instanceof Node && link.contains(relatedTarget)) ? link : null;
}

/** Models cite a page with or without a slash at the end, and with parts of it marked. */
export function normalizeCitationUrl(url: string): string {
  const parsed = URL.parse(url);
  if (parsed) parsed.hash = '';
  return (parsed?.href ?? url).replace(/\/+$/, '');
}
