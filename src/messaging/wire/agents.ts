/*
 * Checks Agents as their owner sees them, with definitions, versions and the pages of both, and
 * the direct conversation in which a user talks to an Agent. Small rules are shared between the
 * larger ones, so that a version has the same settings when it is entered and when the cloud
 * returns it. After the field rules, the parse functions compare the ids across the parts of a
 * response, because parts that are valid on their own can still belong to different Agents. For a
 * direct conversation they also require the user's consent before the Agent may be active.
 */
import { type ImDirectConversation, parseImConversation } from './conversations';
import {
  agentId,
  and,
  boolean,
  closedRecord,
  exactly,
  integerFrom,
  list,
  modelId,
  modelProvider,
  nonEmptyText,
  nullable,
  oneOf,
  optional,
  positiveSequence,
  type Rule,
  refuse,
  rule,
  sha256,
  text,
  textOfLength,
  timestamp,
  type ValueOf,
  withinBytes,
} from './wireRules';

/**
 * Holds for Agents as well as for versions, including the versions inside an owner detail.
 */
const MAX_PAGE_SIZE = 100;
/** For definitions and versions. Unlike the sequence numbers of conversations, these are JSON numbers. */
const revision = integerFrom(1, Number.MAX_SAFE_INTEGER);

const cloudManaged = exactly('cloud_managed', 'expected cloud_managed');

/**
 * Used in the settings of a version and again in the disclosure, so a changed bound affects both.
 * A run has a single step, lasts less than 300 seconds and may have a cost limit of 0.
 */
const budgetPolicy = closedRecord({
  max_steps: exactly(1, 'P0 requires exactly one step'),
  max_input_tokens: integerFrom(1, 131_072),
  max_output_tokens: integerFrom(1, 32_768),
  max_duration_seconds: integerFrom(1, 299),
  max_cost_microusd: integerFrom(0, 1_000_000),
});

/**
 * Kept as plain fields so that versionInput and version can both contain them. The system prompt
 * has two limits, of length and of bytes. With characters of three bytes, 30,000 of them take
 * 90,000 bytes and are refused, although their number is within the limit.
 */
const versionInputFields = {
  execution_mode: cloudManaged,
  model_provider: modelProvider,
  model_id: modelId,
  system_prompt: withinBytes(textOfLength(1, 65_536), 65_536),
  context_policy: closedRecord({
    max_messages: integerFrom(1, 256),
    max_bytes: integerFrom(1_024, 1_048_576),
    max_input_tokens: integerFrom(1, 131_072),
  }),
  memory_policy: closedRecord({ mode: exactly('none', 'P0 requires none') }),
  safety_policy: closedRecord({
    allow_secret_conversations: exactly(false, 'cloud-managed Agents cannot access secret conversations'),
  }),
  invocation_policy: closedRecord({
    direct_mode: oneOf(['auto', 'manual'], 'unsupported direct mode'),
    group_mode: oneOf(['mention_only', 'manual'], 'unsupported Group mode'),
  }),
  budget_policy: budgetPolicy,
  skills: rule<[]>('P0 Skills must be empty', (value) => Array.isArray(value) && value.length === 0),
};

const versionInput = closedRecord(versionInputFields);
export type AgentVersionInput = ValueOf<typeof versionInput>;

export function parseAgentVersionInput(value: unknown, path = 'agent_version_input'): AgentVersionInput {
  return versionInput(value, path);
}

/**
 * active_version_id may be null, so code that needs the active version has to handle a definition
 * without one.
 */
export const definition = closedRecord({
  id: agentId,
  name: textOfLength(1, 80),
  description: withinBytes(textOfLength(0, 1_024), 4_096),
  avatar_url: optional(nonEmptyText),
  visibility: exactly('private', 'expected private'),
  status: oneOf(['draft', 'active', 'paused', 'retired'], 'unsupported Agent definition status'),
  active_version_id: nullable(agentId),
  revision,
  created_at: timestamp,
  updated_at: timestamp,
});
export type AgentDefinition = ValueOf<typeof definition>;

/**
 * Adds to the entered settings what identifies a stored version. There is no updated_at, in
 * keeping with a version that does not change.
 */
const version = closedRecord({
  id: agentId,
  definition_id: agentId,
  version_number: revision,
  content_hash: sha256,
  ...versionInputFields,
  created_at: timestamp,
});
/** Immutable. The definition names the version that is active. */
export type AgentVersion = ValueOf<typeof version>;

/**
 * Shared by the pages and the owner detail. An empty text passes here; whether it is allowed
 * depends on has_more, which the parse functions check.
 */
const pageCursor = and(text, 'cursor is too long', ({ length }) => length <= 512);

const ownedAgents = closedRecord({
  items: list(definition, MAX_PAGE_SIZE, `expected at most ${MAX_PAGE_SIZE} Agents`),
  next_cursor: pageCursor,
  has_more: boolean,
});
type OwnedAgentsPage = ValueOf<typeof ownedAgents>;

export function parseOwnedAgentsPage(value: unknown, path = 'owned_agents'): OwnedAgentsPage {
  const page = ownedAgents(value, path);
  // With has_more and an empty cursor the next page could not be requested. The reverse is
  // accepted: a last page may still carry a cursor.
  if (page.has_more && !page.next_cursor) refuse(`${path}.next_cursor`, 'required while more Agents exist');
  return page;
}

const versionList = list(version, MAX_PAGE_SIZE, `expected at most ${MAX_PAGE_SIZE} versions`);
const agentVersions = closedRecord({ items: versionList, next_cursor: pageCursor, has_more: boolean });
type AgentVersionsPage = ValueOf<typeof agentVersions>;

/**
 * The page contains no definition, so the versions' definition_id cannot be compared here.
 * parseAgentOwnerDetail, which has both, does that.
 */
export function parseAgentVersionsPage(value: unknown, path = 'agent_versions'): AgentVersionsPage {
  const page = agentVersions(value, path);
  if (page.has_more && !page.next_cursor) refuse(`${path}.next_cursor`, 'required while more versions exist');
  return page;
}

const ownerDetail = closedRecord({
  definition,
  versions: versionList,
  next_versions_cursor: pageCursor,
  versions_has_more: boolean,
});
type AgentOwnerDetail = ValueOf<typeof ownerDetail>;

/**
 * Combines a definition with the first part of its versions. The cursor and the flag have their
 * own names here but follow the same rule as in the pages.
 */
export function parseAgentOwnerDetail(value: unknown, path = 'agent_owner_detail'): AgentOwnerDetail {
  const detail = ownerDetail(value, path);
  // One version of another Agent refuses the whole detail, and the path gives its index.
  detail.versions.forEach((it, index) => {
    refuseForeignVersion(detail.definition, it, `${path}.versions[${index}].definition_id`);
  });
  if (detail.versions_has_more && !detail.next_versions_cursor) {
    refuse(`${path}.next_versions_cursor`, 'required while more versions exist');
  }
  return detail;
}

function refuseForeignVersion({ id }: AgentDefinition, { definition_id }: AgentVersion, path: string): void {
  if (definition_id !== id) refuse(path, 'must match Agent definition');
}

const created = closedRecord({ definition, version, actor_id: agentId });
type AgentCreateResult = ValueOf<typeof created>;

/**
 * A new Agent starts with its first version active, so the ids have to match in both directions:
 * the version names the definition, and the definition names the version. A definition whose
 * active_version_id is null is refused here.
 */
export function parseAgentCreateResult(value: unknown, path = 'agent_create'): AgentCreateResult {
  const result = created(value, path);
  const isConsistent =
    result.version.definition_id === result.definition.id && result.definition.active_version_id === result.version.id;
  return isConsistent ? result : refuse(path, 'created Agent identities are inconsistent');
}

const versionCreated = closedRecord({ definition, version });
type AgentVersionCreateResult = ValueOf<typeof versionCreated>;

/**
 * Unlike at the creation of an Agent, the new version need not be the active one. It only has to
 * belong to the definition.
 */
export function parseAgentVersionCreateResult(value: unknown, path = 'agent_version_create'): AgentVersionCreateResult {
  const result = versionCreated(value, path);
  refuseForeignVersion(result.definition, result.version, `${path}.version.definition_id`);
  return result;
}

export function parseAgentDefinitionResult(
  value: unknown,
  path = 'agent_definition_result',
): { definition: AgentDefinition } {
  return closedRecord({ definition })(value, path);
}

export function parseAgentVersionResult(value: unknown, path = 'agent_version_result'): { version: AgentVersion } {
  return closedRecord({ version })(value, path);
}

/**
 * Ties an Agent to one conversation with a fixed version. pinned_version_id and
 * context_start_timeline_seq appear again in the disclosure, and parseAgentDirect requires both to
 * be equal.
 */
const installation = closedRecord({
  id: agentId,
  agent_id: agentId,
  agent_actor_id: agentId,
  pinned_version_id: agentId,
  invocation_mode: exactly('auto', 'expected auto'),
  /** The position in the conversation from which on the Agent can read it. */
  context_start_timeline_seq: positiveSequence,
  state: oneOf(['paused', 'active'], 'unsupported Agent installation state'),
  revision: positiveSequence,
  created_at: timestamp,
  updated_at: timestamp,
});
export type AgentInstallation = ValueOf<typeof installation>;

/**
 * Three keys with the three expected values leave no room for a further permission. {
 * read_messages: true, send_messages: true } is refused because use_skills has to be given as
 * false.
 */
const permissions = rule<{ read_messages: true; send_messages: true; use_skills: false }>(
  'unsupported Agent Direct permissions',
  (value) => {
    // Null and undefined become an empty object, which then fails on the number of keys instead of
    // throwing.
    const given = (value ?? {}) as Record<string, unknown>;
    return (
      Object.keys(given).length === 3 &&
      given.read_messages === true &&
      given.send_messages === true &&
      given.use_skills === false
    );
  },
);

/** What the user consents to. */
const disclosure = closedRecord({
  version: exactly(1, 'expected disclosure v1'),
  policy_hash: sha256,
  pinned_version_id: agentId,
  execution_mode: cloudManaged,
  model_provider: modelProvider,
  model_id: modelId,
  invocation_mode: exactly('auto', 'expected auto'),
  permissions,
  context_start_timeline_seq: positiveSequence,
  payer: exactly('invoker', 'expected invoker'),
  memory_mode: exactly('none', 'expected none'),
  uses_skills: exactly(false, 'P0 cannot use Skills'),
  budget_policy: budgetPolicy,
});

/**
 * Narrows a general conversation to a direct one whose other side is an Agent. Groups, saved
 * messages and direct conversations with a person are refused, so parseAgentDirect can read peer
 * without a further check.
 */
const agentConversation: Rule<ImDirectConversation> = (value, path) => {
  const conversation = parseImConversation(value, path);
  if (conversation.kind !== 'direct' || conversation.peer.kind !== 'agent') {
    return refuse(`${path}.peer`, 'expected Agent Direct peer');
  }
  return conversation;
};

const direct = closedRecord({
  conversation: agentConversation,
  agent_installation: installation,
  disclosure,
  consent_state: oneOf(['required', 'accepted'], 'unsupported consent state'),
  created: boolean,
});
/** A direct conversation with an Agent, and the consent given in it. */
export type AgentDirect = ValueOf<typeof direct>;

export function parseAgentDirect(value: unknown, path = 'agent_direct'): AgentDirect {
  const checked = direct(value, path);
  const { agent_installation: installed, disclosure: disclosed } = checked;
  // The Agent that is installed must be the one in the conversation, and the user must have been
  // shown the same version and the same starting position that are installed. Otherwise the
  // consent would apply to something else.
  const isConsistent =
    installed.agent_actor_id === checked.conversation.peer.id &&
    installed.pinned_version_id === disclosed.pinned_version_id &&
    installed.context_start_timeline_seq === disclosed.context_start_timeline_seq;
  if (!isConsistent) refuse(path, 'Agent Direct projection identities are inconsistent');
  // The reverse is allowed: a paused Agent may have accepted consent or still require it.
  if (installed.state === 'active' && checked.consent_state !== 'accepted') {
    refuse(path, 'active Agent Direct requires accepted consent');
  }
  return checked;
}
