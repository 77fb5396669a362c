/*
 * Checks timeline events and the two kinds of page that carry them. An event's own fields are
 * checked first; its type then selects the rule for the payload, and the identifiers inside the
 * payload are compared with those of the event. Events of unknown types are let through with a
 * looser check, so a new type doesn't make a whole page fail. History pages also have to be in
 * order and to carry a cursor while more history exists.
 */
import type { JsonObject } from '../../../common/jsonObject';
import { groupRole } from './conversations';
import { compareImSequences } from './imSequences';
import { type ImMessage, parseImMessage } from './messages';
import {
  and,
  boolean,
  closedRecord,
  countCodePoints,
  exactly,
  jsonObject,
  jsonValue,
  list,
  nonEmptyText,
  nullable,
  oneOf,
  optional,
  type Rule,
  refuse,
  sequence,
  shortId,
  sweepSequences,
  text,
  timestamp,
  type ValueOf,
} from './wireRules';

const SERVICE_KINDS = [
  'im.group.created',
  'im.group.member_joined',
  'im.group.member_rejoined',
  'im.group.member_role_changed',
  'im.group.member_removed',
  'im.group.message_pinned',
  'im.group.message_unpinned',
] as const;

export const PERSON_NAME_MAX_CODE_POINTS = 128;

const serviceActor = closedRecord({
  id: text,
  kind: exactly('user', 'expected user'),
  display_name: and(
    text,
    'display name exceeds 128 code points',
    (value) => countCodePoints(value) <= PERSON_NAME_MAX_CODE_POINTS,
  ),
  avatar_url: nullable(text),
});

const serviceFields = closedRecord({
  kind: oneOf(SERVICE_KINDS, 'Group service kind does not match event type'),
  actor: serviceActor,
  subject: nullable(serviceActor),
  title: optional(and(text, 'title exceeds 128 code points', (value) => countCodePoints(value) <= 128)),
  previous_role: optional(groupRole),
  role: optional(groupRole),
  message_id: optional(shortId),
});
/** An event of a Group: a member has joined, left or got another role, or has pinned a message. */
export type ImGroupService = ValueOf<typeof serviceFields>;

type ServiceField = 'title' | 'previous_role' | 'role' | 'message_id';

/**
 * Expects `type` to be the type of the enclosing event, which the service has to repeat as its
 * kind. The field rules only say which properties may exist; the switch then settles which of them
 * each kind requires and which it forbids.
 */
function parseGroupService(value: unknown, path: string, type: string): ImGroupService {
  const service = serviceFields(value, path);
  const { kind, subject } = service;
  if (kind !== type) refuse(`${path}.kind`, 'Group service kind does not match event type');

  const forbid = (...fields: ServiceField[]) => {
    // Only an absent field passes. An empty title, for example, is still refused where a title is
    // forbidden.
    for (const field of fields) if (service[field] !== undefined) refuse(`${path}.${field}`, `forbidden for ${kind}`);
  };
  // Takes undefined as well, so one call refuses both a missing role and a role that these events
  // can't carry.
  const isHeldByMembers = (role: string | undefined) => role === 'admin' || role === 'member';

  switch (kind) {
    case 'im.group.created':
      if (subject) refuse(`${path}.subject`, 'must be null for Group creation');
      if (service.title === undefined) refuse(`${path}.title`, 'required for Group creation');
      forbid('previous_role', 'role', 'message_id');
      break;
    case 'im.group.member_joined':
    case 'im.group.member_rejoined':
      if (!subject) refuse(`${path}.subject`, `required for ${kind}`);
      if (!isHeldByMembers(service.role)) refuse(`${path}.role`, `admin or member required for ${kind}`);
      forbid('title', 'previous_role', 'message_id');
      break;
    case 'im.group.member_role_changed':
      if (!subject) refuse(`${path}.subject`, 'required for a role change');
      // Either role can be the one at fault, but the refusal names `previous_role` in both cases.
      // Equal roles are not refused here.
      if (!isHeldByMembers(service.previous_role) || !isHeldByMembers(service.role)) {
        refuse(`${path}.previous_role`, 'admin/member previous_role and role are required for a role change');
      }
      forbid('title', 'message_id');
      break;
    // A removed member has no new role, so `role` is forbidden and the role held until then is
    // required.
    case 'im.group.member_removed':
      if (!subject) refuse(`${path}.subject`, 'required for member removal');
      if (!isHeldByMembers(service.previous_role)) {
        refuse(`${path}.previous_role`, 'admin or member required for member removal');
      }
      forbid('title', 'role', 'message_id');
      break;
    case 'im.group.message_pinned':
    case 'im.group.message_unpinned':
      if (subject) refuse(`${path}.subject`, 'must be null for a Group pin event');
      if (service.message_id === undefined) refuse(`${path}.message_id`, `required for ${kind}`);
      forbid('title', 'previous_role', 'role');
      break;
    default:
      // Has no effect at run time. It makes type checking fail when a kind is added to
      // `SERVICE_KINDS` without a case above.
      kind satisfies never;
  }
  return service;
}

const eventFields = closedRecord({
  version: exactly(1, 'unsupported timeline event version'),
  event_id: text,
  type: nonEmptyText,
  conversation_id: text,
  timeline_seq: sequence,
  aggregate_id: text,
  aggregate_version: sequence,
  occurred_at: timestamp,
  payload: jsonObject,
});
type EventFields = ValueOf<typeof eventFields>;

/** One entry of a conversation's timeline. Its type decides which properties the payload has. */
export interface ImTimelineEvent extends EventFields {
  /**
   * Look at the type before reading either property. For types that `timelineEvent` doesn't know,
   * the payload is checked only as JSON and for its sequences, so a property with one of these
   * names may have another shape.
   */
  payload: JsonObject & { message?: ImMessage; service?: ImGroupService };
}

/**
 * Each branch for a known type first closes the payload to the properties of that type, then
 * checks what they hold. `eventFields` has run by then, so the branches can rely on the event's
 * identifiers and on a payload that is an object.
 */
export const timelineEvent: Rule<ImTimelineEvent> = (value, path) => {
  const event = eventFields(value, path);
  const payloadPath = `${path}.payload`;
  const { type, payload } = event;

  // Ties the message to its event: it must belong to the same conversation and be the aggregate
  // that the event names. Without this, an event of one conversation could bring in a message of
  // another.
  const checkMessage = () => {
    const message = parseImMessage(payload.message, `${payloadPath}.message`);
    if (message.conversation_id !== event.conversation_id) {
      refuse(`${payloadPath}.message.conversation_id`, 'must match timeline event');
    }
    if (message.id !== event.aggregate_id) refuse(`${path}.aggregate_id`, 'must match payload message');
    return message;
  };

  if (type === 'im.message.created' || type === 'im.message.reactions_changed') {
    closedRecord({ message: jsonObject })(payload, payloadPath);
    const message = checkMessage();
    // Creation is what gives a message its place in the timeline, so the two numbers must be
    // equal. A change of reactions is an event about an older message, and the numbers may differ.
    if (type === 'im.message.created' && message.timeline_seq !== event.timeline_seq) {
      refuse(`${payloadPath}.message.timeline_seq`, 'must match timeline event');
    }
  } else if (type === 'im.group.message_pinned' || type === 'im.group.message_unpinned') {
    closedRecord({ message: jsonObject, service: jsonObject })(payload, payloadPath);
    const message = checkMessage();
    const service = parseGroupService(payload.service, `${payloadPath}.service`, type);
    // The pinned message is named twice, in the service and in the message itself. Since
    // `checkMessage` has tied the message to `aggregate_id`, this comparison ties the service to
    // it as well.
    if (service.message_id !== message.id) {
      refuse(`${payloadPath}.service.message_id`, 'must match payload message');
    }
  } else if (SERVICE_KINDS.includes(type as never)) {
    closedRecord({ service: jsonObject })(payload, payloadPath);
    parseGroupService(payload.service, `${payloadPath}.service`, type);
  } else {
    jsonValue(payload, payloadPath);
    // Even in an unknown payload, sequences must be decimal strings: `unread_count: 3` is refused,
    // while `a_seq: '1'` passes.
    sweepSequences(payload, payloadPath);
  }
  return event as ImTimelineEvent;
};

const timelinePage = closedRecord({
  events: list(timelineEvent),
  next_after_timeline_seq: sequence,
  head_timeline_seq: sequence,
  has_more: boolean,
});
export type ImTimelinePage = ValueOf<typeof timelinePage>;

export function parseImTimelinePage(value: unknown, path = 'timeline'): ImTimelinePage {
  return timelinePage(value, path);
}

const historyPage = closedRecord({
  events: list(timelineEvent),
  next_before_timeline_seq: nullable(sequence),
  head_timeline_seq: sequence,
  has_more: boolean,
});
export type ImTimelineHistoryPage = ValueOf<typeof historyPage>;

/** Also checks that the oldest event comes first. */
export function parseImTimelineHistory(value: unknown, path = 'timeline_history'): ImTimelineHistoryPage {
  const page = historyPage(value, path);
  page.events.forEach(({ timeline_seq }, index) => {
    const before = page.events[index - 1];
    // Compares as numbers, since as plain strings '10' would sort before '9'. Equal neighbours are
    // refused too, so no sequence occurs twice in a page. The first event has nothing before it
    // and is skipped.
    if (before && compareImSequences(before.timeline_seq, timeline_seq) >= 0) {
      refuse(`${path}.events[${index}].timeline_seq`, 'expected strictly ascending timeline sequence');
    }
  });
  // Without a cursor the caller would know that older events exist but have no position to ask
  // from. The reverse, a cursor without more history, is accepted.
  if (page.has_more && page.next_before_timeline_seq === null) {
    refuse(`${path}.next_before_timeline_seq`, 'required while more history exists');
  }
  return page;
}
