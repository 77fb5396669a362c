import { sanitizeConnectorReferences } from '../../foundation/messageParts/connectorReferences';
import { findCommitteeBlock } from '../../foundation/messageParts/contentBlocks';
import type { Message } from '../../foundation/records/message';
import type { ModelDescriptor } from '../../foundation/records/model';
import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';
import { chatServices } from '../chatServices';
import type { GetChat, SetChat } from '../chatStoreTypes';
import { loadMessages } from '../loadMessages';
import { newMessage } from '../messageRecords';
import { ensureModelAccess, isModelUsable } from '../models/modelAccess';
import { replaceMessage } from '../replaceMessage';
import { canTakeConnectorReferences } from './canTakeConnectorReferences';
import { imageStyleNeedsReference } from './imageStyle';
import { openReplyStream } from './openReplyStream';
import { runTurn } from './runTurn';
import { ERROR_PREFIX } from './turnErrorText';

/** Has the question before a reply answered anew, in the place of that reply. What follows stays. */
export async function regenerateMessage(
  set: SetChat,
  get: GetChat,
  assistantMessageId: string,
  model: ModelDescriptor = get().currentModel,
): Promise<void> {
  const conversationId = get().selectedConversationId ?? '';
  // A large file of the question may still be on its way, and the model would answer without it.
  if (chatServices().isLoadingMessages(conversationId)) await loadMessages(set, conversationId);
  const { conversations, messagesMap } = get();
  const conversation = conversations.find((it) => it.id === conversationId);
  if (!conversation || get().isConversationStreaming(conversationId)) return;
  if (!ensureModelAccess(model, isModelUsable)) return;
  const messages = messagesMap[conversationId] ?? [];
  const oldIndex = messages.findIndex((it) => it.id === assistantMessageId && it.role === 'assistant');
  const oldReply = messages[oldIndex];
  // What several models have answered must not give way to the reply of one.
  if (!oldReply || findCommitteeBlock(oldReply.contentBlocks)) return;
  const userMessage = messages.slice(0, oldIndex).findLast((it) => it.role === 'user');
  if (!userMessage || !canAnswer(userMessage, model, conversation.ephemeral === true)) return;

  const { id, parentId, createdAt } = oldReply;
  const reply = newMessage({
    conversationId,
    role: 'assistant',
    content: '',
    modelId: model.id,
    status: 'streaming',
    id,
    parentId,
    createdAt,
  });
  const stream = openReplyStream(conversation, userMessage, {
    assistantMessageId: id,
    settlePendingTitle: () => {},
    previousReply: isWorthKeeping(oldReply) ? oldReply : null,
  });
  set((state) => ({
    ...replaceMessage(state, reply),
    streamingMap: { ...state.streamingMap, [conversationId]: stream },
  }));
  chatServices().noteKeptReply(id, false);
  const turn = { conversationId, model, userMessage, stream, startedAt: performance.now(), title: null };
  await runTurn(set, get, { ...turn, isNamed: false, isRegeneration: true });
}

/** Tells the user what stands in the way. */
function canAnswer(userMessage: Message, model: ModelDescriptor, isEphemeral: boolean): boolean {
  const isImageModel = model.modelKind === 'image';
  if (isImageModel && model.source === 'cloud' && isEphemeral) {
    showToast(t('chat.anonymous.cloud_image_unavailable'), 'error');
    return false;
  }
  if (isImageModel && imageStyleNeedsReference(userMessage)) {
    showToast(t('image.create.reference_unavailable'), 'error');
    return false;
  }
  const { content, connectorReferences } = userMessage;
  return canTakeConnectorReferences(model, sanitizeConnectorReferences(content, connectorReferences));
}

/** An empty reply, or one that only gives the reason of its failure, is no answer to come back to. */
function isWorthKeeping({ status, content, attachments }: Message): boolean {
  const isReason = status === 'error' && content.startsWith(ERROR_PREFIX);
  return (content.trim() !== '' && !isReason) || attachments.length > 0;
}
