import { type RefObject, useEffect, useEffectEvent, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import type { Message } from '../../foundation/records/message';
import { onMessageWanted } from '../../places/jumpToMessage';
import { matchesShortcut } from '../../shortcuts/shortcutKeys';
import { chooseNearMessages, type MessageRange } from './chooseNearMessages';

/** These are always rendered, because the user returns to them, and a reply may be growing there. */
const LAST_MESSAGES = 12;
/** The browser searches only in rendered messages, so this many are rendered before and after the visible ones. */
const SEARCHED_MESSAGES = 500;
/** More rendered messages than this slow down scrolling. */
const MANY_MESSAGES = 200;
/** The assumed height in px of a message that wasn't rendered yet. */
const GUESSED_PX = 80;
const GUESSED_PX_PER_CHARACTER = 0.3;

/**
 * Virtualized: renders only the last messages of a conversation and those near the view, so that a long one scrolls as
 * fast as a short one. The transcript must be the only child of `streamRef`, and has the returned `rows` as children.
 * `settledCount` is the number of messages, or null during a turn.
 */
export function useNearMessages(
  streamRef: RefObject<HTMLElement | null>,
  messages: readonly Message[],
  settledCount: number | null,
) {
  const count = messages.length;
  const lastStart = Math.max(0, count - LAST_MESSAGES);
  /** Null while there are no messages. */
  const [near, setNear] = useState<(MessageRange & { startId: string | undefined }) | null>(null);
  const keepNear = ({ start, end }: MessageRange) => setNear({ start, end, startId: messages[start]?.id });
  if (near === null && count > 0) keepNear({ start: lastStart, end: Infinity });
  // Earlier messages may arrive after the last ones.
  if (near && messages[near.start]?.id !== near.startId) {
    const start = messages.findIndex(({ id }) => id === near.startId);
    keepNear(start < 0 ? near : { start, end: near.end + start - near.start });
  }

  const start = Math.min(near?.start ?? 0, lastStart);
  const end = Math.min(near?.end ?? 0, lastStart);

  /** The heights of messages when they were last rendered, by id. */
  const [measured] = useState(() => new Map<string, number>());
  const heightOf = ({ id, content }: Message) =>
    measured.get(id) ?? Math.round(GUESSED_PX + GUESSED_PX_PER_CHARACTER * content.length);
  const sumHeights = (from: number, to: number) =>
    messages.slice(from, to).reduce((sum, message) => sum + heightOf(message), 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: messages that aren't rendered keep their height
  const [heightBefore, heightBetween] = useMemo(
    () => [sumHeights(0, start), sumHeights(end, lastStart)],
    [start, end, lastStart],
  );
  /** A number is the height of the messages that aren't rendered in its place. */
  const rows: (Message | number)[] = [
    heightBefore,
    ...messages.slice(start, end),
    heightBetween,
    ...messages.slice(lastStart),
  ].filter((row) => row !== 0);

  /** Until the messages near the end are rendered. This happens in steps, after the first frame. */
  const [isOpening, setIsOpening] = useState(true);

  /** Renders the messages near the visible ones, or near the one with the given id. */
  const renderNear = useEffectEvent((wantedId?: string) => {
    const stream = streamRef.current;
    const transcript = stream?.firstElementChild;
    if (!transcript) return;
    measureRows(transcript, rows, measured);
    const wanted = messages.findIndex(({ id }) => id === wantedId);
    const visibleTop = stream.getBoundingClientRect().top - transcript.getBoundingClientRect().top;
    const top = wanted < 0 ? visibleTop : sumHeights(0, wanted);
    const next = chooseNearMessages(
      messages.map(heightOf),
      { top, bottom: top + stream.clientHeight },
      { start, end: near?.end === Infinity ? count : end },
    );
    if (isInUse(stream)) {
      next.start = Math.min(next.start, start);
      next.end = Math.max(next.end, near?.end ?? 0);
    }
    // The conversation's index looks for the question that belongs to the visible reply.
    while (next.start > 0 && messages[next.start]?.role === 'assistant') next.start -= 1;
    if (!choose(next)) setIsOpening(false);
  });

  /** Returns false if these messages are already rendered. */
  function choose(range: MessageRange): boolean {
    // At the end, the range includes messages that are added later.
    const next = { start: range.start, end: range.end >= lastStart ? Infinity : range.end };
    if (next.start === near?.start && next.end === near.end) return false;
    keepNear(next);
    return true;
  }

  useEffect(() => {
    if (!isOpening || !near) return;
    const step = requestIdleCallback(() => renderNear(), { timeout: 100 });
    return () => cancelIdleCallback(step);
  }, [isOpening, near]);

  // After each turn, messages far above are left out, so that a day of chat needs no more memory than its last hour.
  useEffect(() => {
    if (settledCount === null) return;
    const rest = requestIdleCallback(() => renderNear());
    return () => cancelIdleCallback(rest);
  }, [settledCount]);

  // After "Select all" or a search, the rest is left out again.
  const isFull = rows.length > MANY_MESSAGES;
  useEffect(() => {
    const stream = streamRef.current;
    if (!isFull || !stream) return;
    const onScrollEnd = () => renderNear();
    stream.addEventListener('scrollend', onScrollEnd);
    return () => stream.removeEventListener('scrollend', onScrollEnd);
  }, [isFull, streamRef]);

  const renderForJump = useEffectEvent((messageId: string) => {
    if (messages.some(({ id }) => id === messageId)) flushSync(() => renderNear(messageId));
  });
  useEffect(() => onMessageWanted((messageId) => renderForJump(messageId)), []);

  const renderForSearch = useEffectEvent((event: KeyboardEvent) => {
    if (!matchesShortcut(event, { key: 'f', mod: true })) return;
    choose({ start: Math.max(0, start - SEARCHED_MESSAGES), end: end + SEARCHED_MESSAGES });
  });
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => renderForSearch(event);
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);

  return {
    rows,
    isOpening,
    renderNear: () => renderNear(),
    renderAll: () => flushSync(() => choose({ start: 0, end: count })),
  };
}

function measureRows(transcript: Element, rows: readonly (Message | number)[], heights: Map<string, number>): void {
  let previousBottom = transcript.getBoundingClientRect().top;
  rows.forEach((row, index) => {
    const bottom = transcript.children[index]?.getBoundingClientRect().bottom ?? 0;
    // Includes the space above the message.
    if (typeof row !== 'number') heights.set(row.id, bottom - previousBottom);
    previousBottom = bottom;
  });
}

/**
 * Whether all rendered messages have to stay: text in them is selected, or the user may be searching in them with the
 * browser, whose search bar then has the focus.
 */
function isInUse(stream: Element): boolean {
  const selection = document.getSelection();
  return !document.hasFocus() || (selection?.isCollapsed === false && stream.contains(selection.anchorNode));
}
