/*
 * Feeds sequences of stream events through `foldStreamEvent` and checks the blocks that result.
 * The `fold` helper starts from an empty reply and runs on a fake clock, so block ids and
 * durations can be predicted exactly. It also returns the step times, because completing a reply
 * needs the same ones that the events were folded with.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { WebSource } from '../../foundation/records/webSource';
import { newMessage } from '../messageRecords';
import { completeReply } from './finishReply';
import { foldStreamEvent, type ReplyEvent } from './foldStreamEvent';
import { createStepTimes } from './stepTimes';

// The clock starts at 1000 for each test, which makes ids taken from the time predictable, such as
// `blk-1000`.
beforeEach(() => void vi.useFakeTimers({ now: 1000 }));
afterEach(() => void vi.useRealTimers());

/** Adds events to an empty reply. A number advances the clock by that many milliseconds. */
function fold(...events: (ReplyEvent | number)[]) {
  const steps = createStepTimes();
  const empty = newMessage({ conversationId: 'c', role: 'assistant', content: '', createdAt: '', status: 'streaming' });
  const reply = events.reduce((message, event) => {
    if (typeof event !== 'number') return foldStreamEvent(message, event, steps);
    vi.advanceTimersByTime(event);
    return message;
  }, empty);
  return { reply, steps };
}

const text = (delta: string): ReplyEvent => ({ type: 'text_delta', text: delta });
const source = (url: string): WebSource => ({ url, title: url, domain: url, faviconUrl: null, snippet: null });

test('text before and after a thinking step has its own blocks, and `content` has all of it', () => {
  // The first two deltas go only into `content`, and `thinking_start` then turns them into the
  // seed block. The pause moves the clock from 1000 to 3000, hence the id `blk-3000` and the
  // duration 2000, although the event itself reports 0.
  const { reply } = fold(
    text('Be'),
    text('fore'),
    { type: 'thinking_start', blockId: 't' },
    { type: 'thinking_delta', text: 'Hmm' },
    2000,
    { type: 'thinking_end', durationMs: 0 },
    text('Aft'),
    text('er'),
  );
  expect(reply.content).toBe('BeforeAfter');
  expect(reply.contentBlocks).toEqual([
    { type: 'text', blockId: 'blk-text-seed', text: 'Before', isStreaming: false },
    { type: 'thinking', blockId: 't', text: 'Hmm', isStreaming: false, durationMs: 2000 },
    { type: 'text', blockId: 'blk-3000', text: 'After', isStreaming: true },
  ]);
});

test('text blocks that begin within the same millisecond have different ids', () => {
  const think: ReplyEvent[] = [
    { type: 'thinking_start', blockId: 't' },
    { type: 'thinking_end', durationMs: 5 },
  ];
  // The clock stands still here. The first text takes `blk-1000`, the second finds that id in use
  // and counts up to 1001. The thinking step between them is needed, as adjacent text would join
  // one block.
  const { reply } = fold(...think, text('a'), ...think, text('b'));
  const ids = reply.contentBlocks?.filter((block) => block.type === 'text').map((block) => block.blockId);
  expect(ids).toEqual(['blk-1000', 'blk-1001']);
});

test('a search lists each query and source once, and its end completes all steps', () => {
  // Source `b` arrives twice: the overall list keeps it once, while both steps list it. The query
  // for the unknown block must leave no trace.
  const { reply } = fold(
    { type: 'web_search_start', blockId: 's', query: 'cheese' },
    { type: 'web_search_sources', blockId: 's', sources: [source('a'), source('b')] },
    { type: 'web_search_query', blockId: 's', query: 'gouda' },
    { type: 'web_search_sources', blockId: 's', sources: [source('b'), source('c')], query: 'gouda' },
    { type: 'web_search_browse', blockId: 's', url: 'a' },
    { type: 'web_search_query', blockId: 'unknown', query: 'lost' },
    500,
    { type: 'web_search_end', blockId: 's', durationMs: 0, errorMessage: 'Too slow' },
  );
  // `toMatchObject` ignores fields that aren't named, but arrays must have the same length, so an
  // extra step or block would fail the test. The steps are done even though the search itself
  // failed.
  expect(reply.contentBlocks).toMatchObject([
    {
      queries: ['cheese', 'gouda'],
      sources: [{ url: 'a' }, { url: 'b' }, { url: 'c' }],
      steps: [
        { status: 'done', query: 'cheese', sources: [{ url: 'a' }, { url: 'b' }] },
        { status: 'done', query: 'gouda', sources: [{ url: 'b' }, { url: 'c' }] },
        { status: 'done', kind: 'browse', url: 'a' },
      ],
      status: 'error',
      errorMessage: 'Too slow',
      durationMs: 500,
    },
  ]);
});

test('a tool result completes its call, and one without a call changes no other block', () => {
  // The result `early` is dropped because the reply has no blocks yet. `never-seen` arrives when
  // blocks exist, so it is added with duration 0, as no step was begun for it.
  const { reply } = fold(
    { type: 'tool_result', toolCallId: 'early', output: 'x', isError: false },
    { type: 'tool_call', toolCallId: '1', toolName: 'find', connectorSlug: '', input: '{}' },
    300,
    { type: 'tool_result', toolCallId: '1', output: 'found', isError: true },
    { type: 'tool_result', toolCallId: 'never-seen', output: 'y', isError: false },
  );
  expect(reply.contentBlocks).toMatchObject([
    { blockId: 'tool-1', label: 'find', status: 'error' },
    { blockId: 'tool-1-result', toolId: 'tool-1', output: 'found', isError: true, durationMs: 300 },
    { blockId: 'tool-never-seen-result', durationMs: 0 },
  ]);
});

test('completing a reply closes a thinking step that is still open', () => {
  // No `thinking_end` follows, so the 700 ms must come from the step times when the reply is
  // completed.
  const { reply, steps } = fold({ type: 'thinking_start', blockId: 't' }, 700, { type: 'thinking_delta', text: 'Hm' });
  const meta = { promptTokens: 0, completionTokens: 0, timeToFirstTokenMs: 0, totalTimeMs: 700 };
  expect(completeReply(reply, meta, steps).contentBlocks).toMatchObject([{ isStreaming: false, durationMs: 700 }]);
});
