/*
 * Checks conversations of three kinds, direct, group and saved, along with the members, pins and
 * receipts that belong to them. A conversation is checked in two layers: the fields that the kinds
 * share, and those that OWN_FIELDS adds for its kind. The kind also tells the types apart, so
 * callers can narrow a conversation by it. Answers about pins are compared further, for their
 * order and for fields that must appear together.
 */
import { actor, type ImActor, userActor } from './actors';
import { compareImSequences } from './imSequences';
import { type ImMessage, parseImMessage } from './messages';
import {
  and,
  boolean,
  closedRecord,
  countCodePoints,
  distinct,
  exactly,
  jsonObject,
  list,
  nonEmptyText,
  nullable,
  oneOf,
  optional,
  positiveSequence,
  type Rule,
  record,
  refuse,
  refuseUnknown,
  sequence,
  shortId,
  text,
  timestamp,
  type ValueOf,
} from './wireRules';

/**
 * The list is closed: a conversation with a capability missing from it is refused as a whole, not
 * just stripped of that entry.
 */
const CAPABILITIES = [
  'message.send',
  'message.media',
  'message.react',
  'message.reply',
  'message.save',
  'message.pin',
  'receipt.deliver',
  'receipt.read',
  'member.list',
  'member.invite',
  'member.remove',
  'member.role.manage',
] as const;

export const groupRole = oneOf(['owner', 'admin', 'member'], 'unsupported Group role');
export type ImGroupRole = ValueOf<typeof groupRole>;

/**
 * The title is limited in code points, not in the length of the string. An emoji that is one code
 * point but has a length of 2 counts once.
 */
const group = closedRecord({
  title: and(nonEmptyText, 'title exceeds 128 code points', (value) => countCodePoints(value) <= 128),
  avatar_url: nullable(text),
  member_count: sequence,
  my_role: groupRole,
  /**
   * Increases with every change of the members. The cloud refuses a message whose sender has seen only an older
   * revision.
   */
  membership_revision: sequence,
  /** Members see only what was written after they joined. */
  history_policy: exactly('since_join', 'unsupported Group history policy'),
});
type ImGroup = ValueOf<typeof group>;

const receipt = closedRecord({
  peer_last_delivered_timeline_seq: sequence,
  peer_last_read_timeline_seq: sequence,
});

/**
 * Kept apart from the rule made of it, because parseImConversation also needs the names of these
 * fields to refuse unknown ones. A field added here is thereby accepted for the three kinds.
 */
const commonFields = {
  id: text,
  capabilities: distinct(
    list(oneOf(CAPABILITIES, 'unsupported conversation capability')),
    'duplicate conversation capability',
  ),
  head_timeline_seq: sequence,
  message_count: sequence,
  unread_count: sequence,
  preferences: closedRecord({
    notification_level: oneOf(['all', 'mentions', 'none'], 'unsupported notification level'),
    last_read_timeline_seq: sequence,
    last_delivered_timeline_seq: sequence,
  }),
  last_message: optional(
    closedRecord({ id: text, timeline_seq: sequence, sender: actor, fallback_text: text, created_at: timestamp }),
  ),
  last_activity_at: timestamp,
  created_at: timestamp,
  updated_at: timestamp,
};
const common = record(commonFields);

/**
 * security_mode is not among the common fields, since parseImConversation compares it directly
 * with 'cloud'.
 */
type Common = ValueOf<typeof common> & { security_mode: 'cloud' };
export type ImDirectConversation = Common & { kind: 'direct'; peer: ImActor; receipt: ValueOf<typeof receipt> };
export type ImGroupConversation = Common & { kind: 'group'; group: ImGroup };
type ImSavedConversation = Common & { kind: 'saved' };
export type ImConversation = ImDirectConversation | ImGroupConversation | ImSavedConversation;

/**
 * The key type is unknown so that the kind can be looked up before it has been checked. A missing
 * entry means an unsupported kind, whereas the empty one for 'saved' means a supported kind
 * without fields of its own.
 */
const OWN_FIELDS = new Map<unknown, Record<string, Rule<unknown>>>([
  ['direct', { peer: actor, receipt }],
  ['group', { group }],
  ['saved', {}],
]);

/**
 * The kind has to be known before the fields can be judged, since peer is right for a direct
 * conversation and unknown for a group. Once the kind is settled, unknown names are refused first,
 * then the fields of the kind and the common ones are checked.
 */
export function parseImConversation(value: unknown, path = 'conversation'): ImConversation {
  const object = jsonObject(value, path);
  text(object.id, `${path}.id`);
  const own = OWN_FIELDS.get(object.kind);
  if (!own || object.security_mode !== 'cloud') refuse(path, 'unsupported conversation kind or security mode');
  // Both layers are named together here. The two rules that follow see the whole object, so
  // neither could tell a field of the other layer from an unknown one.
  refuseUnknown(object, ['kind', 'security_mode', ...Object.keys(commonFields), ...Object.keys(own)], path);
  record(own)(value, path);
  common(value, path);
  // The checks ran on separate parts, so the whole object is returned under the type they have
  // established.
  return value as ImConversation;
}

export function parseImGroupConversation(value: unknown, path = 'group_conversation'): ImGroupConversation {
  const conversation = parseImConversation(value, path);
  return conversation.kind === 'group' ? conversation : refuse(`${path}.kind`, 'expected group');
}

const conversationPage = record({
  items: list<ImConversation>(parseImConversation),
  next_cursor: text,
  has_more: boolean,
});
type ImConversationPage = ValueOf<typeof conversationPage>;

export function parseImConversationPage(value: unknown, path = 'conversations'): ImConversationPage {
  return conversationPage(value, path);
}

/**
 * Members are people, as userActor refuses Agents. Someone who has left can still appear, so code
 * that needs present members has to look at the state.
 */
export const groupMember = closedRecord({
  actor: userActor,
  role: groupRole,
  state: oneOf(['active', 'left'], 'unsupported Group member state'),
  /** What the viewer may do to this member. */
  capabilities: distinct(
    list(oneOf(['member.remove', 'member.role.manage'], 'unsupported Group member capability')),
    'duplicate Group member capability',
  ),
  revision: sequence,
  joined_at: timestamp,
  updated_at: timestamp,
});
export type ImGroupMember = ValueOf<typeof groupMember>;

const groupMemberPage = closedRecord({ items: list(groupMember), next_cursor: text, has_more: boolean });
type ImGroupMemberPage = ValueOf<typeof groupMemberPage>;

export function parseImGroupMemberPage(value: unknown, path = 'group_members'): ImGroupMemberPage {
  return groupMemberPage(value, path);
}

const groupMemberMutation = closedRecord({ member: groupMember, changed: boolean });
type ImGroupMemberMutation = ValueOf<typeof groupMemberMutation>;

export function parseImGroupMemberMutation(value: unknown, path = 'group_member_mutation'): ImGroupMemberMutation {
  return groupMemberMutation(value, path);
}

/**
 * Uses pinnedMessage ahead of its declaration, which works because function declarations are
 * hoisted. As a const arrow function it would fail when the module loads.
 */
export const pin = closedRecord({ message: pinnedMessage, pin_seq: positiveSequence, pinned_at: timestamp });
export type ImGroupPin = ValueOf<typeof pin>;

/**
 * Asks more of the id than the general message rules are relied on for: it must also pass shortId,
 * as the message_id of a pin change does.
 */
function pinnedMessage(value: unknown, path: string): ImMessage {
  const message = parseImMessage(value, path);
  shortId(message.id, `${path}.id`);
  return message;
}

/**
 * Compares the ids of the messages, not the pins, so one message pinned under two sequence numbers
 * is refused.
 */
const pinList = distinct(
  list(pin, 10, 'at most 10 Group pins are allowed'),
  'duplicate pinned message',
  ({ message }) => message.id,
);

/** Also checks that the newest pin comes first. */
export function parseImGroupPins(value: unknown, path = 'group_pins'): { items: ImGroupPin[] } {
  const checked = closedRecord({ items: pinList })(value, path);
  checked.items.forEach(({ pin_seq }, index) => {
    const before = checked.items[index - 1];
    // Sequences are text, so compareImSequences compares them. '9' followed by '7' passes; '7'
    // followed by '7' or by '9' is refused at the second pin.
    if (before && compareImSequences(before.pin_seq, pin_seq) <= 0) {
      refuse(`${path}.items[${index}].pin_seq`, 'expected strictly descending pin sequence');
    }
  });
  return checked;
}

const pinMutation = closedRecord({
  message_id: shortId,
  pinned: boolean,
  changed: boolean,
  pin_seq: optional(positiveSequence),
  pinned_at: optional(timestamp),
});
type ImGroupPinMutation = ValueOf<typeof pinMutation>;

export function parseImGroupPinMutation(value: unknown, path = 'group_pin_mutation'): ImGroupPinMutation {
  const checked = pinMutation(value, path);
  // Counts how many of the two details are given, 0 to 2. A pinned message needs both and an
  // unpinned one neither, so a count of 1 is refused in either case.
  const given = [checked.pin_seq, checked.pinned_at].filter((it) => it !== undefined).length;
  if (checked.pinned && given < 2) refuse(path, 'pin_seq and pinned_at are required while pinned');
  if (!checked.pinned && given > 0) refuse(path, 'pin_seq and pinned_at are forbidden while unpinned');
  return checked;
}

const receiptResult = record({ conversation_id: text, effective_timeline_seq: sequence, advanced: boolean });
type ImReceiptResult = ValueOf<typeof receiptResult>;

export function parseImReceiptResult(value: unknown, path = 'receipt'): ImReceiptResult {
  return receiptResult(value, path);
}

/**
 * The person has to be a user: an Agent is refused at actor.kind.
 */
const resolvedActor = record({ actor: userActor, actor_ref: text, expires_at: text });
type ImResolvedActor = ValueOf<typeof resolvedActor>;

export function parseImResolvedActor(value: unknown, path = 'resolved_actor'): ImResolvedActor {
  return resolvedActor(value, path);
}
