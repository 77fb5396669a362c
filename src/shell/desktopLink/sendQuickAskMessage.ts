import { useChatStore } from '../../chat/chatStore';
import { getUsableTextModels, isModelUsable } from '../../chat/models/modelAccess';
import { useModelsStore } from '../../chat/models/modelsStore';
import type { Attachment } from '../../foundation/records/attachment';
import type { ModelDescriptor } from '../../foundation/records/model';

/** What the Quick Ask window sends. */
export interface QuickAskRequest {
  text: string;
  /** A new conversation, or the one that is open in the main window. */
  target: 'new' | 'current';
  modelId: string;
  screenshotDataUrls?: string[];
}

export async function sendQuickAskMessage({
  text,
  target,
  modelId,
  screenshotDataUrls = [],
}: QuickAskRequest): Promise<void> {
  const { deselectConversation, setModel, sendMessage } = useChatStore.getState();
  const isNew = target !== 'current';
  if (isNew) deselectConversation();

  const { currentModel } = useChatStore.getState();
  const model = firstUsableTextModel([useModelsStore.getState().getModelById(modelId), currentModel]);
  if (model && (isNew || model.id !== currentModel.id)) setModel(model);

  const attachments = screenshotDataUrls.map((dataUrl, index) => screenshotAttachment(dataUrl, index, Date.now()));
  await sendMessage(text, attachments.length > 0 ? attachments : undefined);
}

export async function sendMascotQuickAsk({ text }: { text: string }): Promise<void> {
  const { deselectConversation, setModel, sendMessage } = useChatStore.getState();
  deselectConversation();
  const { currentModel } = useChatStore.getState();
  const model = firstUsableTextModel([currentModel]);
  if (model && model.id !== currentModel.id) setModel(model);
  await sendMessage(text);
}

function firstUsableTextModel(wanted: (ModelDescriptor | undefined)[]): ModelDescriptor | undefined {
  return (
    wanted.find((model) => model && model.modelKind !== 'image' && isModelUsable(model)) ?? getUsableTextModels()[0]
  );
}

function screenshotAttachment(dataUrl: string, index: number, now: number): Attachment {
  const base64 = dataUrl.slice(dataUrl.indexOf(',') + 1);
  return {
    id: `qa-screenshot-${now + index}-${index}`,
    fileName: `screenshot-${now + index}-${index + 1}.png`,
    mimeType: 'image/png',
    sizeBytes: Math.round(base64.length * 0.75),
    url: dataUrl,
    thumbnailBase64: dataUrl,
    origin: 'user',
  };
}
