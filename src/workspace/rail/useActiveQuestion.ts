import { useEffect, useEffectEvent, useState } from 'react';
import type { OutlineEntry } from '../panels/buildConversationOutline';
import { findStreamContainer } from './findStreamContainer';

const INDEX_ACTIVE_LINE_MAX_PX = 160;
const INDEX_ACTIVE_LINE_RATIO = 0.28;
const UPDATE_INTERVAL_MS = 100;

/** Returns the id of the question at the scroll position, and a function that overrides it until the next scroll. */
export function useActiveQuestion(entries: readonly OutlineEntry[]) {
  const [activeId, setActiveId] = useState(entries[0]?.messageId);
  const update = useEffectEvent(() => {
    const stream = findStreamContainer();
    if (stream) setActiveId(findActiveQuestion(stream, entries));
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new question moves the others
  useEffect(() => {
    // Throttled, because a growing reply moves the page in every frame.
    let timer = 0;
    const updateSoon = () => {
      timer ||= window.setTimeout(() => {
        timer = 0;
        update();
      }, UPDATE_INTERVAL_MS);
    };
    const onScroll = ({ target }: Event) => {
      if (target === findStreamContainer()) updateSoon();
    };
    const stream = findStreamContainer();
    const size = new ResizeObserver(updateSoon);
    if (stream) size.observe(stream);
    // Scrolling does not bubble.
    document.addEventListener('scroll', onScroll, { capture: true, passive: true });
    updateSoon();
    return () => {
      clearTimeout(timer);
      size.disconnect();
      document.removeEventListener('scroll', onScroll, { capture: true });
    };
  }, [entries.length]);

  return [activeId, setActiveId] as const;
}

/** Returns the last question that begins above the active line. Those that aren't rendered yet don't count. */
function findActiveQuestion(stream: HTMLElement, entries: readonly OutlineEntry[]): string | undefined {
  const line =
    stream.getBoundingClientRect().top +
    Math.min(INDEX_ACTIVE_LINE_MAX_PX, INDEX_ACTIVE_LINE_RATIO * stream.clientHeight);
  const questionIds = new Set(entries.map(({ messageId }) => messageId));
  const questions = findMessages(stream).filter(({ dataset }) => questionIds.has(dataset.messageId ?? ''));
  // Binary search: the questions are in order, so a few measurements are enough in a conversation of any length.
  let above = 0;
  let end = questions.length;
  while (above < end) {
    const middle = (above + end) >> 1;
    if ((questions[middle]?.getBoundingClientRect().top ?? 0) <= line) above = middle + 1;
    else end = middle;
  }
  return (questions[above - 1] ?? questions[0])?.dataset.messageId ?? entries[0]?.messageId;
}

/** A selector would also search inside the messages, and a reply can have tens of thousands of elements. */
function findMessages(element: HTMLElement): HTMLElement[] {
  return element.dataset.messageId ? [element] : ([...element.children] as HTMLElement[]).flatMap(findMessages);
}
