/*
 * Tests the parsers from outside, with small valid fixtures that single cases spread and then
 * break in one place. The first table holds values to be accepted, the second holds values to be
 * refused together with the exact message. The fixtures share identifiers on purpose, so changing
 * one of them can break cases that compare two objects. Reactions have their own tests at the end,
 * both for valid emoji and for toggling.
 */
import { describe, expect, test } from 'vitest';
import { applyReactionToggle } from '../actions/applyReactionToggle';
import { testVersion } from '../agents/agentVersion.testing';
import { parseImSyncPage } from './accountSync';
import { parseAgentRunsPage } from './agentRuns';
import { parseAgentVersionInput } from './agents';
import { parseImConversation } from './conversations';
import { parseImContent } from './imContent';
import { isSingleEmojiReaction } from './isSingleEmojiReaction';
import { parseImMessage } from './messages';
import { parseImTimelinePage } from './timeline';

const at = '2026-03-01T09:00:00Z';
const robin = { id: 'a1', kind: 'user', display_name: 'Robin', handle: null, avatar_url: null, is_you: false };
/**
 * One rich-text part whose text also serves as both fallbacks. Offsets in `entities` count the
 * bytes of that text.
 */
const content = (text: string, entities: object[] = []) => ({
  schema_version: 1,
  fallback_text: text,
  parts: [{ id: 'p1', type: 'rich_text', version: 1, fallback: text, payload: { text, entities } }],
});
/**
 * A message from a user, so it must not have `agent_provenance`. Its id, conversation and sequence
 * are the ones that the `timelineEvent` fixture uses.
 */
const message = {
  id: 'm1',
  conversation_id: 'c1',
  timeline_seq: '5',
  client_message_id: 'x',
  sender: robin,
  content: content('Hello'),
  reply_to: null,
  forward_origin: null,
  reactions: { version: '0', items: [] },
  media: [],
  revision: '1',
  created_at: at,
  updated_at: at,
};
const saved = {
  id: 'c1',
  kind: 'saved',
  security_mode: 'cloud',
  capabilities: ['message.send'],
  head_timeline_seq: '5',
  message_count: '5',
  unread_count: '0',
  preferences: { notification_level: 'all', last_read_timeline_seq: '5', last_delivered_timeline_seq: '5' },
  last_activity_at: at,
  created_at: at,
  updated_at: at,
};
/**
 * The time is used for both creation and update. Cases vary only the id and the time, the two
 * values that decide the order of runs.
 */
const run = (id: string, created_at: string) => ({
  id,
  installation_id: 'i1',
  definition_id: 'd1',
  version_id: 'v1',
  conversation_id: 'c1',
  agent_actor_id: 'a2',
  trigger_message_id: `for-${id}`,
  trigger_kind: 'auto',
  installation_revision: '1',
  input_from_timeline_seq: '1',
  input_through_timeline_seq: '2',
  status: 'queued',
  execution_mode: 'cloud_managed',
  model_provider: 'openai',
  model_id: 'm',
  output_message_id: null,
  input_tokens: 0,
  output_tokens: 0,
  cost_microusd: 0,
  started_at: null,
  finished_at: null,
  created_at,
  updated_at: created_at,
});
/**
 * The defaults describe a last page: no cursor and nothing more to load. Passing a cursor alone
 * therefore makes the page contradict itself, which one of the refused cases relies on.
 */
const runs = (items: object[], next_cursor = '', has_more = false) => ({ items, next_cursor, has_more });
/**
 * `c1`, `m1` and '5' repeat the conversation, id and sequence of `message`. They must stay equal,
 * or a created event with that message would be refused for not matching its payload.
 */
const timelineEvent = (type: string, payload: object) => ({
  events: [
    {
      version: 1,
      event_id: 'e1',
      type,
      conversation_id: 'c1',
      timeline_seq: '5',
      aggregate_id: 'm1',
      aggregate_version: '1',
      occurred_at: at,
      payload,
    },
  ],
  next_after_timeline_seq: '5',
  head_timeline_seq: '5',
  has_more: false,
});
/**
 * The payload's revision is fixed at 3, so '3' gives a consistent event and '4' one whose version
 * disagrees with its payload.
 */
const agentChanged = (aggregate_version: string) => ({
  events: [
    {
      version: 1,
      event_id: 'e1',
      account_seq: '1',
      type: 'im.agent.changed',
      aggregate_type: 'agent_definition',
      aggregate_id: 'd1',
      aggregate_version,
      payload: { definition_id: 'd1', revision: 3, reason: 'paused' },
      occurred_at: at,
    },
  ],
  conversation_updates: [],
  removed_conversation_ids: [],
  next_cursor: '1',
  has_more: false,
  server_time: at,
});

describe('data from the cloud', () => {
  // The accepted values include near misses of the refused ones. The bold range over `é` is 2
  // bytes long here and 1 byte below, and the runs of equal time are ordered b, a here and a, b
  // below.
  test.each([
    { it: 'a message', parse: parseImMessage, value: message },
    { it: 'a conversation', parse: parseImConversation, value: saved },
    {
      it: 'formatting of whole characters',
      parse: parseImContent,
      value: content('é', [{ type: 'bold', offset: 0, length: 2 }]),
    },
    // Every object inherits a property with the name of this type.
    {
      it: 'a part of an unknown type',
      parse: parseImContent,
      value: {
        ...content('x'),
        parts: [{ id: 'p1', type: 'hasOwnProperty', version: 1, fallback: 'x', payload: null }],
      },
    },
    { it: 'an Agent version', parse: parseAgentVersionInput, value: testVersion },
    { it: 'runs of the same time, sorted by id', parse: parseAgentRunsPage, value: runs([run('b', at), run('a', at)]) },
    { it: 'an event that matches its payload', parse: parseImSyncPage, value: agentChanged('3') },
    { it: 'a new message', parse: parseImTimelinePage, value: timelineEvent('im.message.created', { message }) },
    { it: 'an event of an unknown type', parse: parseImTimelinePage, value: timelineEvent('im.poll', { a_seq: '1' }) },
  ])('$it is accepted unchanged', ({ parse, value }) => {
    // `toBe` compares identity, so this also fails if a parser returns an equal copy. The cast
    // gives the different parsers one common signature.
    expect((parse as (value: unknown) => unknown)(value)).toBe(value);
  });

  // Several values sit just past a limit. 2^63 is one more than the largest sequence, and 65,536
  // times `é` has as many characters as the limit has bytes but takes 131,072 bytes, which shows
  // that bytes are counted. The kind `constructor` is there because plain objects inherit a
  // property of that name; it has to fail like any other unknown kind.
  test.each([
    [parseImMessage, { ...message, timeline_seq: 5 }, 'message.timeline_seq: IM sequences must be decimal strings'],
    [parseImMessage, { ...message, revision: '007' }, 'message.revision: invalid or out-of-range IM sequence'],
    [
      parseImMessage,
      { ...message, revision: String(2n ** 63n) },
      'message.revision: invalid or out-of-range IM sequence',
    ],
    [parseImMessage, { ...message, agent_provenance: null }, 'message.agent_provenance: forbidden for user sender'],
    [
      parseImMessage,
      { ...message, reactions: { version: '1', items: [{ emoji: '👍👍', count: 1, chosen: false }] } },
      'message.reactions.items[0]: invalid or duplicate reaction',
    ],
    [parseImConversation, { ...saved, peer: robin }, 'conversation.peer: unexpected property'],
    ...['secret', 'constructor'].map((kind) => [
      parseImConversation,
      { ...saved, kind },
      'conversation: unsupported conversation kind or security mode',
    ]),
    [
      parseImContent,
      content('é', [{ type: 'bold', offset: 0, length: 1 }]),
      'content.parts[0].payload.entities[0]: range must use non-empty UTF-8 scalar boundaries',
    ],
    [
      parseAgentVersionInput,
      { ...testVersion, system_prompt: 'é'.repeat(65_536) },
      'agent_version_input.system_prompt: UTF-8 value exceeds 65536 bytes',
    ],
    [
      parseAgentRunsPage,
      runs([run('a', at), run('b', at)]),
      'agent_runs.items[1]: expected strict newest-first (created_at,id) order',
    ],
    [parseAgentRunsPage, runs([], 'more'), 'agent_runs.next_cursor: must be empty on the terminal page'],
    [parseImSyncPage, agentChanged('4'), 'sync.events[0].aggregate_id: must bind the Agent definition payload'],
    [
      parseImTimelinePage,
      timelineEvent('im.poll', { unread_count: 3 }),
      'timeline.events[0].payload.unread_count: IM sequences must be decimal strings',
    ],
  ] as [(value: unknown) => unknown, unknown, string][])(
    'is refused with its path and the reason',
    (parse, value, error) => {
      // Matches the name and the whole message, so a parser that refuses the right value for
      // another reason, or under another path, still fails the test.
      expect(() => parse(value)).toThrow(expect.objectContaining({ name: 'ImWireProtocolError', message: error }));
    },
  );
});

// The accepted emoji take several code points each: a skin tone, a family joined by zero-width
// joiners, a flag of two regional indicators and a keycap. Among the refused, `a` is a single
// character but holds no emoji, two thumbs are two characters, and a trailing space is enough to
// fail.
test.each([
  ['👍🏽', true],
  ['👨‍👩‍👧', true],
  ['🇳🇴', true],
  ['3️⃣', true],
  ['👍👎', false],
  ['a', false],
  ['👍 ', false],
  ['', false],
])('%s is a valid reaction: %s', (text, isOne) => {
  expect(isSingleEmojiReaction(text)).toBe(isOne);
});

// Starts from a message without reactions, so the first toggle has to create the entry. The second
// must remove it entirely rather than leave it with a count of 0.
test('taking back the only reaction removes its emoji', () => {
  const liked = applyReactionToggle(parseImMessage(message), '👍', true);
  expect(liked.reactions.items).toEqual([{ emoji: '👍', count: 1, chosen: true }]);
  expect(applyReactionToggle(liked, '👍', false).reactions.items).toEqual([]);
});
