import type { QuickAskRequest } from '../../../common/bridge/bridgeTypes';
import { parseDesktopZibboQuickAsk } from '../../../common/mascotMessages';
import { useChatStore } from '../../chat/chatStore';
import { getUsableTextModels, isModelUsable } from '../../chat/models/modelAccess';
import { useModelsStore } from '../../chat/models/modelsStore';
import { mustChooseModel } from '../../chat/models/mustChooseModel';
import { revealChat } from '../../chat/revealChat';
import { useCommitteeStore } from '../../committee/committeeStore';
import { prepareAttachment, toMessageAttachment } from '../../composer/attachments/prepareAttachment';
import { conversationPlace, keepOrForget, newChatPlace, prependToDraft } from '../../composer/composerDrafts';
import { dataUrlByteSize, dataUrlToFile } from '../../foundation/attachments/dataUrl';
import type { Attachment } from '../../foundation/records/attachment';
import type { ModelDescriptor } from '../../foundation/records/model';
import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';

export async function sendQuickAskMessage(request: QuickAskRequest): Promise<void> {
  const { text, target, modelId, screenshotDataUrls = [] } = request;
  const { selectedConversationId, selectConversation } = useChatStore.getState();
  const attachments = await Promise.all(screenshotDataUrls.map(attachScreenshot));
  const { conversations, setChatView, setModel, sendMessage, isConversationStreaming } = useChatStore.getState();
  const isOpen = () => useChatStore.getState().selectedConversationId === selectedConversationId;
  // The user may have opened another chat while the screenshots were being prepared.
  if (target === 'current' && selectedConversationId && !isOpen()) selectConversation(selectedConversationId);
  const isAnonymous = conversations.some(({ id, ephemeral }) => id === selectedConversationId && ephemeral);
  // A chat accepts no question while it is replying. The popup no longer has the question, so a new chat takes it. For
  // an anonymous chat it waits in the message field: a new chat would be stored, and would delete the anonymous one.
  const isNew = target !== 'current' || !isOpen() || (!isAnonymous && isConversationStreaming(selectedConversationId));
  revealChat();
  if (isNew) leaveConversation();
  else setChatView('conversation');

  const { currentModel } = useChatStore.getState();
  const model = firstUsableTextModel([useModelsStore.getState().getModelById(modelId), currentModel]);
  const isPrivate = () => !isNew && mustChooseModel(useChatStore.getState(), selectedConversationId, model);
  const keepForOpenChat = () =>
    keepInDraft(conversationPlace(useChatStore.getState(), selectedConversationId ?? ''), text, attachments);
  if (isPrivate()) {
    showToast(t('chat.input.choose_model'), 'error');
    return keepForOpenChat();
  }
  if (model && (isNew || model.id !== currentModel.id)) {
    setModel(model);
    // The popup may show a model that the user has chosen for another question, or that the app has.
    useChatStore.setState({ modelChosenFor: null });
  }
  const isSent = await sendMessage(text, attachments.length > 0 ? attachments : undefined);
  if (isSent) return;
  if (isNew) keepInDraft(newChatPlace(useChatStore.getState()), text, attachments);
  // Only its messages may show that the chat is private, and they had to be loaded first.
  else if (isPrivate() || isAnonymous) keepForOpenChat();
  // The chat may have started to reply only now, or can't be read from the disk.
  else await sendQuickAskMessage({ ...request, target: 'new' });
}

export async function sendMascotQuickAsk(request: { text: string }): Promise<void> {
  const question = parseDesktopZibboQuickAsk(request);
  if (!question) return;
  const { setModel, sendMessage } = useChatStore.getState();
  revealChat();
  leaveConversation();
  const { currentModel } = useChatStore.getState();
  const model = firstUsableTextModel([currentModel]);
  if (model && model.id !== currentModel.id) setModel(model);
  if (!(await sendMessage(question.text))) keepInDraft(newChatPlace(useChatStore.getState()), question.text);
}

/**
 * Starts a new chat with a single model. Turns committee mode off, so that later questions go to a committee only if
 * the user turns it on again.
 */
function leaveConversation(): void {
  useCommitteeStore.getState().setCommitteeMode(false);
  useChatStore.getState().deselectConversation();
}

/** Keeps a question that can't be sent in the message field, where the user can send it once there is a model. */
function keepInDraft(place: string, text: string, screenshots: readonly Attachment[] = []): void {
  const attachments = screenshots.map((result) => {
    const { id, url, fileName } = result;
    return { id, file: dataUrlToFile(url, fileName), result, error: null };
  });
  prependToDraft(place, { text, blocks: [], attachments });
  for (const screenshot of screenshots) keepOrForget(screenshot, place);
}

function firstUsableTextModel(wanted: (ModelDescriptor | undefined)[]): ModelDescriptor | undefined {
  return (
    wanted.find((model) => model && model.modelKind !== 'image' && isModelUsable(model)) ?? getUsableTextModels()[0]
  );
}

async function attachScreenshot(dataUrl: string, index: number): Promise<Attachment> {
  const now = Date.now() + index;
  const fileName = `screenshot-${now}-${index + 1}.png`;
  try {
    return toMessageAttachment(await prepareAttachment(dataUrlToFile(dataUrl, fileName)));
  } catch (error) {
    console.error('[desktop] Quick Ask screenshot preparation failed:', error);
    // Sends it anyway, because the model may still be able to read it.
    return {
      id: `qa-screenshot-${now}-${index}`,
      fileName,
      mimeType: 'image/png',
      sizeBytes: dataUrlByteSize(dataUrl),
      url: dataUrl,
      thumbnailBase64: dataUrl,
      origin: 'user',
    };
  }
}
