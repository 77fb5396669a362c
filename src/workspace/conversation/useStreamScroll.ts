import { useLayoutEffect, useRef, useState } from 'react';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import type { Message } from '../../foundation/records/message';
import { useScrollingClass } from '../../kit/lists/useScrollingClass';
import { type EndFollower, followEnd } from './followEnd';
import { reserveReplyRoom } from './reserveReplyRoom';

/** After a scroll, the way back to the end stays in sight for this long. */
const SCROLL_ACTIVITY_MS = 1400;

/** Where a conversation stands: at its end, until the reader goes elsewhere. The transcript is the stream's only child. */
export function useStreamScroll(messages: readonly Message[], streamingId: string | null, isOpening: boolean) {
  const streamRef = useScrollingClass();
  const follower = useRef<EndFollower>(null);
  const [isFar, setIsFar] = useState(false);
  const [isScrolling, setIsScrolling] = useState(false);

  const followsText = useAppSettingsStore((state) => state.autoScrollToBottom);
  const followsGrowth = useRef<(stream: Element) => boolean>(() => true);
  const isStreaming = streamingId !== null;
  useLayoutEffect(() => {
    // The setting is about new text. A conversation opens at its end in any case, and a very long reply takes a while.
    let isDrawing = !isStreaming;
    followsGrowth.current = (stream) => {
      if (followsText || isOpening) return true;
      const wasDrawing = isDrawing;
      isDrawing &&= stream.querySelector('[aria-busy="true"]') !== null;
      return wasDrawing;
    };
  }, [followsText, isOpening, isStreaming]);

  const roomyReplyId = useRoomyReply(messages, streamingId);
  useLayoutEffect(() => {
    const stream = streamRef.current;
    const reply = stream?.firstElementChild?.lastElementChild;
    if (!roomyReplyId || !stream || !(reply instanceof HTMLElement)) return;
    reserveReplyRoom(stream, reply);
    const sizes = new ResizeObserver(() => reserveReplyRoom(stream, reply));
    sizes.observe(stream);
    return () => {
      sizes.disconnect();
      reply.style.minHeight = '';
    };
  }, [roomyReplyId, streamRef]);

  const last = messages.at(-1);
  const startedTurn = last && (last.role === 'user' || last.id === streamingId) ? last.id : null;
  // A conversation that opens in the middle of a turn is at its end already.
  const shownTurn = useRef(startedTurn);
  useLayoutEffect(() => {
    if (startedTurn === shownTurn.current) return;
    shownTurn.current = startedTurn;
    if (startedTurn) follower.current?.showEnd();
  }, [startedTurn]);

  useLayoutEffect(() => {
    const stream = streamRef.current;
    if (!stream?.firstElementChild) return;
    let restTimer: number | undefined;
    const end = followEnd(stream, () => {
      setIsFar(end.isFarFromEnd());
      setIsScrolling(true);
      window.clearTimeout(restTimer);
      restTimer = window.setTimeout(() => setIsScrolling(false), SCROLL_ACTIVITY_MS);
    });
    follower.current = end;
    const sizes = new ResizeObserver((changes) => {
      // The composer lies over the end of the stream. When it grows, so does the stream's padding.
      const hasOtherFrame = changes.some(({ target }) => target === stream);
      if (hasOtherFrame || followsGrowth.current(stream)) end.keepEnd();
      else end.letGrow();
      setIsFar(end.isFarFromEnd());
    });
    sizes.observe(stream);
    sizes.observe(stream.firstElementChild);
    const onKeyDown = (event: KeyboardEvent) => {
      const direction = pageDirection(event);
      if (!direction) return;
      event.preventDefault();
      event.stopPropagation();
      end.scrollPage(direction);
    };
    window.addEventListener('keydown', onKeyDown, true);
    return () => {
      window.removeEventListener('keydown', onKeyDown, true);
      window.clearTimeout(restTimer);
      sizes.disconnect();
      end.dispose();
    };
  }, [streamRef]);

  return { streamRef, isFar, isScrolling, showEnd: () => follower.current?.showEnd() };
}

/**
 * The reply that is kept so high that its question stands near the top: the last one, from its first word until
 * something follows it. Taking the room back when it is complete would make the whole conversation fall down.
 */
function useRoomyReply(messages: readonly Message[], streamingId: string | null): string | null {
  const [lastStreamedId, setLastStreamedId] = useState(streamingId);
  if (streamingId && streamingId !== lastStreamedId) setLastStreamedId(streamingId);
  const last = messages.at(-1);
  // The first question of a conversation stands at the top anyway.
  return last && last.id === lastStreamedId && messages.length > 2 ? last.id : null;
}

/** The message field has the focus most of the time. The page keys are for the conversation, unless its text is long. */
function pageDirection({ key, target }: KeyboardEvent): -1 | 1 | null {
  if (key !== 'PageUp' && key !== 'PageDown') return null;
  const field = target instanceof Element ? target.closest('.qv-conversation-composer [contenteditable="true"]') : null;
  const scroller = field?.parentElement;
  if (!scroller || scroller.scrollHeight > scroller.clientHeight) return null;
  return key === 'PageUp' ? -1 : 1;
}
