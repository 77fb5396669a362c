import { sanitizeConnectorReferences } from '../../foundation/connectorReferences';
import { createRandomId } from '../../foundation/ids';
import type { Message } from '../../foundation/records/message';
import type { ModelDescriptor } from '../../foundation/records/model';
import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';
import { createActiveStream } from '../activeStreams';
import type { GetChat, SetChat } from '../chatStore';
import { defaultConversationTitle, titleSources } from '../context/titles';
import { createMascotTurnActivity } from '../mascotTurnActivity';
import { newMessage } from '../messageRecords';
import { ensureModelAccess, isModelUsable } from '../models/modelAccess';
import { replaceMessage } from '../replaceMessage';
import { canTakeConnectorReferences } from './canTakeConnectorReferences';
import { imageStyleNeedsReference } from './imageStyle';
import { runTurn } from './runTurn';
import { ERROR_PREFIX } from './turnErrorText';

/** Has the question before a reply answered anew, in the place of that reply. What follows stays. */
export async function regenerateMessage(
  set: SetChat,
  get: GetChat,
  assistantMessageId: string,
  model: ModelDescriptor = get().currentModel,
): Promise<void> {
  const { selectedConversationId: conversationId, conversations, messagesMap } = get();
  const conversation = conversations.find((it) => it.id === conversationId);
  if (!conversation || !conversationId || get().isConversationStreaming(conversationId)) return;
  if (!ensureModelAccess(model, isModelUsable)) return;
  const messages = messagesMap[conversationId] ?? [];
  const oldIndex = messages.findIndex((it) => it.id === assistantMessageId && it.role === 'assistant');
  const oldReply = messages[oldIndex];
  const history = messages.slice(
    0,
    messages.slice(0, Math.max(oldIndex, 0)).findLastIndex((it) => it.role === 'user') + 1,
  );
  const userMessage = history.at(-1);
  if (!oldReply || !userMessage || !canAnswer(userMessage, model, conversation.ephemeral === true)) return;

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
  const { activityTitleSource } = titleSources(userMessage.content, userMessage.pastedBlocks);
  const stream = createActiveStream({
    assistantMessageId: id,
    desktopZibboActivity: createMascotTurnActivity({
      turnId: createRandomId(),
      conversationId,
      titleSource: activityTitleSource || conversation.title || defaultConversationTitle(),
    }),
    settlePendingTitle: () => {},
    previousReply: isWorthKeeping(oldReply) ? oldReply : null,
  });
  set((state) => ({
    ...replaceMessage(state, reply),
    streamingMap: { ...state.streamingMap, [conversationId]: stream },
  }));
  const startedAt = Date.now();
  await runTurn(set, get, { conversationId, model, userMessage, history, stream, startedAt, title: null });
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

/** A reply that is nothing but the reason of its failure is no answer to come back to. */
function isWorthKeeping({ status, content }: Message): boolean {
  return status !== 'error' || !content.startsWith(ERROR_PREFIX);
}
