import type { AgentDefinition, AgentDirect, AgentVersion } from '../wire/agents';
import type { ImConversation, ImDirectConversation } from '../wire/conversations';
import { compareImSequences } from '../wire/imSequences';

/** Thrown if the server's responses contradict each other. */
export class ImAgentOwnerStateProtocolError extends Error {
  override readonly name = 'ImAgentOwnerStateProtocolError';
}

function insist(isTrue: boolean, message: string): void {
  if (!isTrue) throw new ImAgentOwnerStateProtocolError(message);
}

/** Deep equality in which a missing property equals null. */
function isEqual(a: unknown, b: unknown): boolean {
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return (a ?? null) === (b ?? null);
  const names = new Set([...Object.keys(a), ...Object.keys(b)]);
  return [...names].every((name) => isEqual(a[name as never], b[name as never]));
}

/** Merges definitions: the higher revision wins. */
export function mergeAgentDefinitions(
  held: Record<string, AgentDefinition>,
  incoming: readonly AgentDefinition[],
): Record<string, AgentDefinition> {
  const newer = incoming.filter((definition) => {
    const known = held[definition.id];
    if (known?.revision !== definition.revision) return !known || definition.revision > known.revision;
    insist(isEqual(known, definition), 'equal-revision Agent definition changed');
    return false;
  });
  if (newer.length === 0) return held;
  return { ...held, ...Object.fromEntries(newer.map((definition) => [definition.id, definition])) };
}

export function orderAgentDefinitions(definitions: Record<string, AgentDefinition>): string[] {
  const key = ({ updated_at, id }: AgentDefinition) => `${updated_at} ${id}`;
  return Object.values(definitions)
    .sort((a, b) => (key(a) < key(b) ? 1 : -1))
    .map(({ id }) => id);
}

/** Merges versions, newest first. Throws if a known version has changed, because versions are immutable. */
export function mergeAgentVersions(held: AgentVersion[], incoming: readonly AgentVersion[]): AgentVersion[] {
  if (incoming.length === 0) return held;
  const versions = new Map(held.map((version) => [version.id, version]));
  for (const version of incoming) {
    const known = versions.get(version.id);
    insist(!known || isEqual(known, version), 'immutable Agent version changed');
    versions.set(version.id, known ?? version);
  }
  return [...versions.values()].sort((a, b) => b.version_number - a.version_number || (a.id < b.id ? 1 : -1));
}

export function mergeAgentDirectConversation(
  held: ImConversation | undefined,
  incoming: ImDirectConversation,
): ImDirectConversation {
  if (!held) return incoming;
  const isSame = held.kind === 'direct' && held.id === incoming.id && held.peer.id === incoming.peer.id;
  insist(isSame, 'Agent Direct conversation identity changed');
  const isNewer = compareImSequences(incoming.head_timeline_seq, held.head_timeline_seq) > 0;
  return isNewer ? incoming : (held as ImDirectConversation);
}

function checkAgentDirectRecord({ conversation, agent_installation, consent_state, disclosure }: AgentDirect): void {
  const isConsistent =
    conversation.peer.kind === 'agent' &&
    conversation.peer.id === agent_installation.agent_actor_id &&
    agent_installation.pinned_version_id === disclosure.pinned_version_id &&
    (agent_installation.state !== 'active' || consent_state === 'accepted');
  insist(isConsistent, 'inconsistent Agent Direct snapshot');
}

/** Merges two copies: the higher revision wins. Within one revision, consent and activation are never undone. */
export function mergeAgentDirectRecords(held: AgentDirect | undefined, incoming: AgentDirect): AgentDirect {
  checkAgentDirectRecord(incoming);
  if (!held) return incoming;
  const identityOf = ({ conversation, agent_installation: { id, agent_id, agent_actor_id } }: AgentDirect) =>
    [conversation.id, conversation.peer.id, id, agent_id, agent_actor_id].join();
  insist(identityOf(held) === identityOf(incoming), 'Agent Direct entity identity changed');

  const before = held.agent_installation;
  const now = incoming.agent_installation;
  const order = compareImSequences(now.revision, before.revision);
  if (order < 0) return held;
  const conversation = mergeAgentDirectConversation(held.conversation, incoming.conversation);
  if (order > 0) return { ...incoming, conversation };

  const isSameSnapshot =
    now.pinned_version_id === before.pinned_version_id &&
    now.context_start_timeline_seq === before.context_start_timeline_seq &&
    isEqual(held.disclosure, incoming.disclosure);
  insist(isSameSnapshot, 'same-revision Agent Direct snapshot changed');
  const isAccepted = held.consent_state === 'accepted' || incoming.consent_state === 'accepted';
  const installation = before.state === 'active' ? before : now;
  insist(installation.state !== 'active' || isAccepted, 'active Agent Direct lost accepted consent');
  return {
    ...incoming,
    conversation,
    agent_installation: installation,
    consent_state: isAccepted ? 'accepted' : 'required',
    created: held.created,
  };
}
