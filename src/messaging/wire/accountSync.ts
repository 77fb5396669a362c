/*
 * Checks what the cloud sends to bring an account up to date: the initial bootstrap, the pages of
 * the account's feed and the payloads of its events. The rules run from the outside in, passing a
 * path along so that a refusal names the exact field. An event is checked twice, first its
 * envelope and then, depending on its type, whether the payload speaks of the same object as the
 * envelope. A sync page is finally checked for contradictions between its own lists.
 */
import type { JsonObject } from '../../../common/jsonObject';
import { userActor } from './actors';
import { agentRunStatus } from './agentRuns';
import { type ImConversation, parseImConversation, parseImConversationPage } from './conversations';
import {
  agentId,
  and,
  boolean,
  closedRecord,
  distinct,
  exactly,
  integerFrom,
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
  safeInteger,
  sequence,
  shortId,
  sweepSequences,
  text,
  type ValueOf,
} from './wireRules';

const installation = record({
  id: text,
  platform: text,
  app_version: text,
  key_algorithm: exactly('ES256', 'expected ES256'),
  public_key_thumbprint: text,
  credential_version: safeInteger,
  last_seen_at: text,
  revoked_at: nullable(text),
  created_at: text,
});
/** This device, as it is registered in the cloud. */
export type ImInstallation = ValueOf<typeof installation>;

export function parseImInstallation(value: unknown, path = 'installation'): ImInstallation {
  return installation(value, path);
}

/**
 * Reuses the rules of the conversation page, the viewer and the installation, so a fault in one of
 * those parts refuses the whole bootstrap. The viewer has to be a person, because userActor
 * refuses Agents.
 */
const bootstrap = record({
  protocol: record({
    account_event_version: safeInteger,
    timeline_event_version: safeInteger,
    min_content_schema_version: safeInteger,
    max_content_schema_version: safeInteger,
    supported_parts: list(text),
  }),
  viewer: userActor,
  /** Absent until the user has chosen one. */
  handle: optional(jsonObject),
  installation,
  conversations: (value: unknown, path: string) => parseImConversationPage(value, path),
  /** The position in the account's feed from which the sync continues. */
  account_cursor: text,
  server_time: text,
});
export type ImBootstrap = ValueOf<typeof bootstrap>;

export function parseImBootstrap(value: unknown, path = 'bootstrap'): ImBootstrap {
  return bootstrap(value, path);
}

/**
 * The revision is a JSON number here, whereas the version in the event's envelope is a sequence
 * held as text. accountEvent converts it before comparing the two.
 */
const agentChanged = closedRecord({
  definition_id: agentId,
  version_id: optional(agentId),
  revision: integerFrom(1, Number.MAX_SAFE_INTEGER),
  reason: oneOf(
    ['created', 'version_created', 'active_version_changed', 'active', 'paused'],
    'unsupported Agent change reason',
  ),
});
export type AgentChangedPayload = ValueOf<typeof agentChanged>;

export function parseAgentChangedPayload(value: unknown, path: string): AgentChangedPayload {
  return agentChanged(value, path);
}

/**
 * These reasons also serve to recognise such a payload, in isAgentDirectChange. A reason added
 * here therefore changes which events get the strict check.
 */
const AGENT_DIRECT_REASONS = [
  'agent_direct_created',
  'agent_direct_consent_accepted',
  'agent_direct_activated',
] as const;

const agentDirectChanged = closedRecord({
  conversation_id: agentId,
  installation_id: agentId,
  definition_id: agentId,
  revision: positiveSequence,
  reason: oneOf(AGENT_DIRECT_REASONS, 'unsupported Agent Direct change reason'),
});
export type AgentDirectChangedPayload = ValueOf<typeof agentDirectChanged>;

export function parseAgentDirectChangedPayload(value: unknown, path: string): AgentDirectChangedPayload {
  return agentDirectChanged(value, path);
}

const agentRunChanged = closedRecord({ conversation_id: agentId, run_id: agentId, status: agentRunStatus });

const pinsChanged = closedRecord({ conversation_id: shortId, head_timeline_seq: sequence });

const eventFields = closedRecord({
  version: safeInteger,
  event_id: text,
  account_seq: sequence,
  type: text,
  aggregate_type: text,
  aggregate_id: text,
  aggregate_version: sequence,
  // Passed through unchecked, because its shape depends on the type. accountEvent checks it once
  // the envelope is known to be valid.
  payload: (value: unknown) => value,
  occurred_at: text,
});
/** One entry of the account's feed. It says what has changed, so that the app loads that again. */
export type ImAccountEvent = ValueOf<typeof eventFields>;

/**
 * The envelope comes first, since the branches rely on its type and aggregate fields. The payload
 * rules are run for their refusals and for the values to compare; the event that is returned still
 * carries the payload as it came.
 */
export const accountEvent: Rule<ImAccountEvent> = (value, path) => {
  const event = eventFields(value, path);
  const payloadPath = `${path}.payload`;
  // Refuses an event whose envelope names another object than its payload. Without a version, the
  // type and id alone have to match. A wrong version is also reported at aggregate_id, together
  // with the caller's reason.
  const bind = (aggregateType: string, id: string, version: string | undefined, reason: string) => {
    const isBound = event.aggregate_type === aggregateType && event.aggregate_id === id;
    if (!isBound || (version !== undefined && event.aggregate_version !== version)) {
      refuse(`${path}.aggregate_id`, reason);
    }
  };

  if (event.type === 'im.agent.run_changed') {
    const { run_id } = agentRunChanged(event.payload, payloadPath);
    // The payload of a run has no revision, so there is nothing to compare with aggregate_version.
    bind('agent_run', run_id, undefined, 'must bind the Agent run payload');
  } else if (event.type === 'im.agent.changed') {
    const { definition_id, revision } = agentChanged(event.payload, payloadPath);
    // Compared as text: revision 3 matches the aggregate_version '3'.
    bind('agent_definition', definition_id, String(revision), 'must bind the Agent definition payload');
  } else if (event.type === 'im.conversation.changed' && event.aggregate_type === 'message_pin') {
    // For pins the version is a position in the timeline: with head_timeline_seq '42' the envelope
    // must also say '42'. This branch stands before the one for Agents because both share the
    // event type, and here the aggregate_type decides.
    const { head_timeline_seq } = pinsChanged(event.payload, payloadPath);
    shortId(event.aggregate_id, `${path}.aggregate_id`);
    if (head_timeline_seq !== event.aggregate_version) {
      refuse(`${path}.aggregate_version`, 'must match the Group pin head_timeline_seq');
    }
  } else if (event.type === 'im.conversation.changed' && isAgentDirectChange(event.payload)) {
    const { conversation_id, revision } = agentDirectChanged(event.payload, payloadPath);
    bind('conversation', conversation_id, revision, 'must bind the Agent Direct payload');
  } else {
    // An event of another type is not refused for its type. This also takes conversation changes
    // whose reason is not one of the Agent Direct reasons.
    sweepSequences(event.payload, payloadPath);
  }
  return event;
};

/**
 * Looks at the reason alone, so the payload still has to pass agentDirectChanged. The optional
 * access lets null and undefined through as a plain false instead of an exception.
 */
function isAgentDirectChange(payload: unknown): payload is AgentDirectChangedPayload {
  return AGENT_DIRECT_REASONS.includes((payload as JsonObject | null)?.reason as never);
}

const removedId = and(nonEmptyText, 'expected at most 64 characters', ({ length }) => length <= 64);

const syncPage = record({
  events: list(accountEvent),
  conversation_updates: list<ImConversation>(parseImConversation),
  removed_conversation_ids: distinct(list(removedId), 'duplicate conversation id'),
  next_cursor: text,
  has_more: boolean,
  server_time: text,
});
export type ImSyncPage = ValueOf<typeof syncPage>;

export function parseImSyncPage(value: unknown, path = 'sync'): ImSyncPage {
  const page = syncPage(value, path);
  // An id in both lists would leave open whether the conversation still exists. With updates for
  // 'a' and 'b' and removals of 'c' and 'a', the refusal points to removed_conversation_ids[1].
  page.removed_conversation_ids.forEach((id, index) => {
    if (page.conversation_updates.some((conversation) => conversation.id === id)) {
      refuse(`${path}.removed_conversation_ids[${index}]`, 'conversation cannot be updated and removed in one page');
    }
  });
  return page;
}
