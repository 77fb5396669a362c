import { showToast } from '../../../foundation/toastStore';
import { t } from '../../../i18n/translate';
import { useAppAreaStore } from '../../../places/appAreaStore';
import { useImAgentStore } from '../agentStore';

/** Opens the conversation with an Agent, after creating it the first time. */
export async function startAgentChat(definitionId: string): Promise<void> {
  const origin = useAppAreaStore.getState();
  const conversationId = await useImAgentStore.getState().createDirect(definitionId);
  if (!conversationId) showToast(t('messages.agent.action_failed'), 'error');
  // Opens it only if the user hasn't gone elsewhere in the meantime.
  else if (useAppAreaStore.getState() === origin) origin.openMessages({ kind: 'thread', conversationId });
}
