import { showToast } from '../../../foundation/toastStore';
import { t } from '../../../i18n/translate';
import { useAppAreaStore } from '../../../places/appAreaStore';
import { useImAgentStore } from '../agentStore';

/** Opens the conversation with an Agent; the first time it is made. */
export async function startAgentChat(definitionId: string): Promise<void> {
  const origin = useAppAreaStore.getState();
  const conversationId = await useImAgentStore.getState().createDirect(definitionId);
  if (!conversationId) showToast(t('messages.agent.action_failed'), 'error');
  // Whoever has gone elsewhere meanwhile stays there.
  else if (useAppAreaStore.getState() === origin) origin.openMessages({ kind: 'thread', conversationId });
}
