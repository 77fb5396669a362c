import { messagesAvailable } from '../../foundation/account/messagesAvailable';
import { signedInUserId } from '../../foundation/account/signedInUserId';
import { isAgentDirect, messagesFeatures } from '../conversationList';
import type { AgentDirect } from '../wire/agents';
import type { ImConversation, ImDirectConversation } from '../wire/conversations';
import type { AgentState } from './agentState';

export type AgentDirectSendReason =
  | 'not_agent_direct'
  | 'messages_unavailable'
  | 'agents_disabled'
  | 'agent_execution_disabled'
  | 'agent_scope_mismatch'
  | 'agent_snapshot_unavailable'
  | 'agent_direct_tuple_mismatch'
  | 'agent_definition_inactive'
  | 'agent_consent_required'
  | 'agent_installation_inactive'
  | 'allowed';

export interface AgentDirectSendGate {
  allowed: boolean;
  reason: AgentDirectSendReason;
}

/** Whether the user may write to an Agent now, and if not, why. Always allowed in other conversations. */
export function agentDirectSendGate(
  agents: Pick<AgentState, 'ownerId' | 'definitions' | 'directByConversation'>,
  imOwnerId: string | null,
  conversation: ImConversation | undefined,
): AgentDirectSendGate {
  if (!isAgentDirect(conversation)) return { allowed: true, reason: 'not_agent_direct' };
  const reason = findObstacle(agents, imOwnerId, conversation);
  return { allowed: reason === 'allowed', reason };
}

function findObstacle(
  agents: Pick<AgentState, 'ownerId' | 'definitions' | 'directByConversation'>,
  imOwnerId: string | null,
  conversation: ImDirectConversation,
): AgentDirectSendReason {
  const { agentsEnabled, agentExecutionEnabled } = messagesFeatures();
  const accountId = signedInUserId();
  if (!messagesAvailable()) return 'messages_unavailable';
  if (!agentsEnabled) return 'agents_disabled';
  if (!agentExecutionEnabled) return 'agent_execution_disabled';
  if (!accountId || imOwnerId !== accountId || agents.ownerId !== accountId) return 'agent_scope_mismatch';
  const direct = agents.directByConversation[conversation.id];
  if (!direct) return 'agent_snapshot_unavailable';
  if (!belongsTogether(direct, conversation)) return 'agent_direct_tuple_mismatch';
  const definition = agents.definitions[direct.agent_installation.agent_id];
  if (definition && definition.status !== 'active') return 'agent_definition_inactive';
  if (direct.consent_state !== 'accepted') return 'agent_consent_required';
  return direct.agent_installation.state === 'active' ? 'allowed' : 'agent_installation_inactive';
}

function belongsTogether(
  { agent_installation: installed, conversation, disclosure }: AgentDirect,
  { id, peer }: ImDirectConversation,
): boolean {
  return (
    conversation.id === id &&
    conversation.peer.id === peer.id &&
    installed.agent_actor_id === peer.id &&
    conversation.capabilities.includes('message.send') &&
    installed.pinned_version_id === disclosure.pinned_version_id &&
    installed.invocation_mode === disclosure.invocation_mode &&
    installed.context_start_timeline_seq === disclosure.context_start_timeline_seq &&
    disclosure.permissions.send_messages
  );
}
