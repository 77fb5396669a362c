/*
 * Looks up the conversation in the given state and passes its title, project, field versions and
 * manual system prompt to the cloud provider's `ensureConversation`, under the given account and
 * abort signal.
 */
import type { AccountIdentity } from '../../foundation/api/apiClient';
import type { ModelDescriptor } from '../../foundation/records/model';
import { chatServices } from '../chatServices';
import type { ChatState } from '../chatState';
import { manualSystemPrompt } from '../manualSystemPrompt';
import { cloudModelIdOf } from '../models/modelIds';
import { ensureConversation } from '../providers/cloud/cloudChatProvider';

/** Creates the conversation on the server if it isn't there yet. Rejects with a message for the user. */
export async function ensureCloudConversation(
  state: ChatState,
  model: ModelDescriptor,
  conversationId: string,
  signal: AbortSignal,
  account: AccountIdentity,
): Promise<void> {
  const conversation = state.conversations.find((it) => it.id === conversationId);
  // Without a record there is no title or project to send. As the function is async, this throw
  // reaches the caller as a rejected promise, just like a failure of the call below.
  if (!conversation) throw new Error('Conversation is no longer available.');
  const { title, projectId } = conversation;
  await ensureConversation(
    {
      conversationId,
      conversationTitle: title,
      projectId,
      fieldVersions: chatServices().fieldVersionsOf(conversationId),
      serverModelId: cloudModelIdOf(model),
      userPrompt: '',
      manualSystemPrompt: manualSystemPrompt(state, conversationId),
    },
    account,
    signal,
  );
}
