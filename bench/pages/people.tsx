/*
 * Measures how long a thread of messages or a community discussion takes to open, and how long one
 * more message takes to appear. Both functions on `window` work alike: they build records, put
 * them straight into the store that the page reads, and pass the page to `measure` with a function
 * that adds one record. `measure` renders into a fresh container, times the opening and then a
 * series of arrivals. The root is shared, so each measurement first removes the page of the one
 * before.
 */
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import type { CommunityReply } from '../../src/foundation/api/communityApi';
import { emptyPage } from '../../src/messaging/community/communityRecords';
import { useCommunityStore } from '../../src/messaging/community/communityStore';
import { DiscussionPage } from '../../src/messaging/community/screens/discussion/DiscussionPage';
import type { ImWindowItem } from '../../src/messaging/imState';
import { useImStore } from '../../src/messaging/imStore';
import { EMPTY_MESSAGE_WINDOW } from '../../src/messaging/initialImState';
import { mergeKnownMessages } from '../../src/messaging/messageWindows';
import { ThreadView } from '../../src/messaging/screens/thread/ThreadView';
import type { ImMessage } from '../../src/messaging/wire/messages';
import '../../src/theme/global.css';
import '../../src/messaging/community/screens/community.css';

const START = Date.parse('2026-03-01T09:00:00Z');
const MINUTE_MS = 60_000;
/**
 * One message a minute from a fixed start, so runs show the same times. Index 90 is at 10:30 UTC.
 */
const timeOf = (index: number) => new Date(START + index * MINUTE_MS).toISOString();
/**
 * Lengths vary in a cycle of nine: message 9 has no extra sentence, message 10 has one, and
 * message 17 has eight.
 */
const textOf = (index: number) => `Message ${index}. ${'And some more words. '.repeat(index % 9)}`;
/**
 * An odd number, so that one value lies exactly in the middle.
 */
const ARRIVALS = 15;

let root: Root | undefined;

/**
 * The times to open a page and to show one more message there (median of several), in ms, and the number of elements.
 */
interface Cost {
  open: number;
  arrival: number;
  /**
   * Counted in the whole document after the arrivals, so it includes the messages that were added.
   */
  elements: number;
}

export function measureThread(count: number): Cost {
  // Ids and sequence numbers follow from the index, so no two messages clash. The sequence starts
  // at 1: index 0 is `m0` with `timeline_seq` 1.
  const message = (index: number) =>
    ({
      id: `m${index}`,
      client_message_id: `c${index}`,
      conversation_id: 'c1',
      timeline_seq: String(index + 1),
      revision: '1',
      sender: { id: 'robin', kind: 'user', display_name: 'Robin', handle: 'robin', avatar_url: null, is_you: false },
      content: {
        fallback_text: textOf(index),
        parts: [{ id: 'a', type: 'note', version: 1, fallback: textOf(index) }],
      },
      reactions: { version: '0', items: [] },
      reply_to: null,
      forward_origin: null,
      created_at: timeOf(index),
    }) as unknown as ImMessage;
  // Replaces all message windows by this one, so nothing remains from an earlier measurement.
  const show = (items: ImWindowItem[]) =>
    useImStore.setState({
      messageWindows: { c1: { ...EMPTY_MESSAGE_WINDOW, status: 'ready', completeThrough: '1', items } },
    });
  const conversation = { id: 'c1', kind: 'group', group: { title: 'Bakers' }, capabilities: [], unread_count: '0' };
  useImStore.setState({ status: 'ready', conversations: { c1: conversation as never } });
  show(Array.from({ length: count }, (_, index) => ({ kind: 'server', message: message(index) })));
  return measure(<ThreadView conversationId="c1" />, (index) => {
    // Read again for each arrival, because every new message builds on the window that the last
    // one left.
    const window = useImStore.getState().messageWindows.c1 ?? EMPTY_MESSAGE_WINDOW;
    // New messages continue the numbering: after 500 messages, the first arrival is `m500` with
    // sequence 501. They pass through the app's own merge, so its time is part of the arrival.
    show(mergeKnownMessages(window, [message(count + index)]));
  });
}

export function measureDiscussion(count: number): Cost {
  const actor = { user_id: 'robin', display_name: 'Robin', avatar_url: null };
  const reactions = { viewer_reactions: [], reaction_count: 0, reaction_counts: {} };
  const reply = (index: number) =>
    ({
      id: `r${index}`,
      discussion_id: 'd1',
      parent_reply_id: null,
      actor_type: 'user',
      actor,
      body: textOf(index),
      created_at: timeOf(index),
      ...reactions,
    }) as unknown as CommunityReply;
  const discussion = { id: 'd1', title: 'Bread', body: '', actor, reply_count: count, created_at: timeOf(0) };
  const show = (items: CommunityReply[]) =>
    useCommunityStore.setState({ repliesByDiscussion: { d1: { ...emptyPage(), status: 'ready', items } } });
  useCommunityStore.setState({ discussions: { d1: { ...discussion, ...reactions } as never } });
  show(Array.from({ length: count }, (_, index) => reply(index)));
  // Copies the list and appends one reply, numbered after those already there. The copying is part
  // of the measured time.
  return measure(<DiscussionPage discussionId="d1" />, (index) =>
    show([...(useCommunityStore.getState().repliesByDiscussion.d1?.items ?? []), reply(count + index)]),
  );
}

function measure(page: React.ReactNode, add: (index: number) => void): Cost {
  // Unmounting comes before the container is thrown away, so that React can clean up effects and
  // listeners of the old page.
  root?.unmount();
  // The box fills the window and is a size container, so the page has a definite height and
  // container queries have something to refer to.
  document.body.innerHTML = '<div style="position:fixed;inset:0;container-type:size"></div>';
  root = createRoot(document.body.firstElementChild as Element);
  const open = timeUntilLaidOut(() => root?.render(page));
  // `Array.from` calls its function in order, so the arrivals happen one after another, each on a
  // list that is one longer.
  const arrivals = Array.from({ length: ARRIVALS }, (_, index) => timeUntilLaidOut(() => add(index)));
  // Sorted by number, because the default order compares texts and would put 10 before 9. The
  // median is at index 7 of 15, so a single slow arrival doesn't shift it much.
  const arrival = arrivals.sort((a, b) => a - b)[Math.floor(ARRIVALS / 2)] ?? 0;
  return { open, arrival, elements: document.querySelectorAll('*').length };
}

function timeUntilLaidOut(change: () => void): number {
  const start = performance.now();
  // React must finish the update inside this call. Otherwise the function would return while the
  // change is still waiting.
  flushSync(change);
  // Reading a size makes the browser lay out the changed page before the clock stops.
  document.body.getBoundingClientRect();
  return performance.now() - start;
}

Object.assign(window, { measureThread, measureDiscussion });
