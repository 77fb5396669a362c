/*
 * Turns the verdict of agentDirectSendGate into a translated text, and asks for the Agent's
 * snapshot when that is what the gate misses. The hook subscribes to the stores the gate depends
 * on, so a refreshed record leads to a new render and a new verdict.
 */
import { useEffect } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import type { LabelKey } from '../../../i18n/translate';
import { useImStore } from '../../imStore';
import type { ImConversation } from '../../wire/conversations';
import { type AgentDirectSendReason, agentDirectSendGate } from '../agentDirectSendGate';
import { useImAgentStore } from '../agentStore';

/**
 * Reasons without an entry get the general inactive text.
 */
const TEXTS: Partial<Record<AgentDirectSendReason, LabelKey>> = {
  agents_disabled: 'messages.agent.composer_execution_off',
  agent_execution_disabled: 'messages.agent.composer_execution_off',
  agent_scope_mismatch: 'messages.agent.composer_checking',
  agent_snapshot_unavailable: 'messages.agent.composer_checking',
  agent_consent_required: 'messages.agent.composer_consent_required',
};

/** Returns why the user can't write to this Agent now, or null. Loads the Agent's record if that is missing. */
export function useAgentObstacle(conversation: ImConversation): string | null {
  const { t } = useLocale();
  const agents = useImAgentStore();
  const ownerId = useImStore((state) => state.ownerId);
  const { allowed, reason } = agentDirectSendGate(agents, ownerId, conversation);
  const isMissing = reason === 'agent_snapshot_unavailable';
  // Serves only as a trigger: the effect runs again when this flips in either direction, and
  // requests the snapshot if it is still missing.
  const isSynced = useImStore((state) => state.syncStatus === 'idle');
  // biome-ignore lint/correctness/useExhaustiveDependencies: tries again after each sync
  useEffect(() => {
    if (isMissing) void useImAgentStore.getState().refreshDirect(conversation.id);
  }, [conversation.id, isMissing, isSynced]);
  return allowed ? null : t(TEXTS[reason] ?? 'messages.agent.composer_inactive');
}
