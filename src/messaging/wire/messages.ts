/*
 * Checks a message and pages of message history. A message is checked in two halves, `address` and
 * `body`, with the rule for agent provenance between them, because that rule depends on the sender
 * found in the first half. The content, media, sender and provenance have rules of their own,
 * which receive the extended path.
 */
import { actor } from './actors';
import { type AgentProvenance, agentProvenance } from './agentProvenance';
import { parseImContent } from './imContent';
import { isSingleEmojiReaction } from './isSingleEmojiReaction';
import { media } from './media';
import {
  boolean,
  closedRecord,
  jsonObject,
  list,
  nonEmptyText,
  nonNegativeInteger,
  nullable,
  type Rule,
  record,
  refuse,
  refuseUnknown,
  sequence,
  text,
  timestamp,
  type ValueOf,
} from './wireRules';

const reply = closedRecord({
  message_id: text,
  sender_id: text,
  sender_name: text,
  fallback_text: text,
  created_at: timestamp,
  /** Whether the quoted message was deleted or hidden. */
  unavailable: boolean,
});
export type ImReply = ValueOf<typeof reply>;

const forwardOrigin = closedRecord({
  source_message_id: nullable(text),
  sender_id: nullable(text),
  sender_name: nullable(text),
  fallback_text: text,
  created_at: timestamp,
});

const reaction = closedRecord({ emoji: nonEmptyText, count: nonNegativeInteger, chosen: boolean });
export type ImReaction = ValueOf<typeof reaction>;

/**
 * Duplicates are found by comparing strings exactly, so each emoji must already be in NFC;
 * otherwise two encodings of the same text could pass as two reactions. The path in a refusal
 * points to the later of two duplicates.
 */
const reactionList: Rule<ImReaction[]> = (value, path) => {
  const items = list(reaction)(value, path);
  const seen = new Set<string>();
  items.forEach(({ emoji }, index) => {
    if (seen.has(emoji) || emoji !== emoji.normalize('NFC') || !isSingleEmojiReaction(emoji)) {
      refuse(`${path}[${index}]`, 'invalid or duplicate reaction');
    }
    seen.add(emoji);
  });
  return items;
};

/**
 * Kept as a plain object because its keys also feed the list of allowed properties in
 * `parseImMessage`. A field added here or to `body` is thereby both checked and allowed.
 */
const address = {
  id: text,
  conversation_id: text,
  timeline_seq: sequence,
  client_message_id: text,
  sender: actor,
};
const addressed = record(address);

const body = {
  content: (value: unknown, path: string) => parseImContent(value, path),
  reply_to: nullable(reply),
  forward_origin: nullable(forwardOrigin),
  reactions: closedRecord({ version: sequence, items: reactionList }),
  media: list(media, 10, 'expected at most 10 media items'),
  revision: sequence,
  created_at: timestamp,
  updated_at: timestamp,
};
const bodied = record(body);

export type ImMessage = ValueOf<typeof addressed> & ValueOf<typeof bodied> & { agent_provenance?: AgentProvenance };

export function parseImMessage(value: unknown, path = 'message'): ImMessage {
  const object = jsonObject(value, path);
  // `addressed` and `bodied` each know only their own half of the fields, so unknown properties
  // have to be refused here, against both halves together.
  refuseUnknown(object, [...Object.keys(address), 'agent_provenance', ...Object.keys(body)], path);
  const isFromAgent = addressed(value, path).sender.kind === 'agent';
  // Presence is what counts, not the value: a user's message with `agent_provenance: null` is
  // refused too.
  const hasProvenance = 'agent_provenance' in object;
  if (isFromAgent && !hasProvenance) refuse(`${path}.agent_provenance`, 'required for Agent sender');
  if (!isFromAgent && hasProvenance) refuse(`${path}.agent_provenance`, 'forbidden for user sender');
  if (isFromAgent) agentProvenance(object.agent_provenance, `${path}.agent_provenance`);
  bodied(value, path);
  return value as ImMessage;
}

const historyPage = record({
  items: list<ImMessage>(parseImMessage),
  next_before_timeline_seq: nullable(sequence),
  has_more: boolean,
});
type ImMessageHistoryPage = ValueOf<typeof historyPage>;

export function parseImMessageHistory(value: unknown, path = 'history'): ImMessageHistoryPage {
  return historyPage(value, path);
}
