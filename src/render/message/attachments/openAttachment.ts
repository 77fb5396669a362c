import { useChatStore } from '../../../chat/chatStore';
import { nowIso } from '../../../foundation/ids';
import type { Attachment } from '../../../foundation/records/attachment';
import type { Message } from '../../../foundation/records/message';
import { decodeText } from '../../../i18n/decodeText';
import { isPdfFile, isTextPreviewableFile, languageForFileName } from '../../../kit/icons/fileTypes';
import { readAttachmentBytes } from './readAttachmentBytes';

/** The attachment that the user opened last. One that takes longer to load must not replace it. */
let wanted: Attachment | null = null;

/** Shows a text file or a PDF document in the side panel. */
export async function openAttachment(attachment: Attachment, message: Message): Promise<void> {
  const { id, fileName, mimeType, url } = attachment;
  wanted = attachment;
  const artifact = {
    id: `attachment-${id}`,
    title: fileName,
    conversationId: message.conversationId,
    messageId: message.id,
    createdAt: nowIso(),
  };
  const { selectedConversationId, openArtifact, setOpenArtifact } = useChatStore.getState();

  if (isTextPreviewableFile(fileName, mimeType)) {
    const language = languageForFileName(fileName);
    const type = language === 'markdown' ? 'markdown' : 'code';
    try {
      const content = decodeText(await readAttachmentBytes(url));
      const now = useChatStore.getState();
      // The user may have left the chat, closed the panel, or opened something else in it.
      const isOutdated =
        now.selectedConversationId !== selectedConversationId || now.openArtifact?.id !== openArtifact?.id;
      if (wanted === attachment && !isOutdated) setOpenArtifact({ ...artifact, language, type, content });
    } catch (error) {
      console.warn('[chat] Attachment could not be opened:', error);
    }
  } else if (isPdfFile(fileName, mimeType)) {
    setOpenArtifact({ ...artifact, language: 'pdf', type: 'pdf', content: url });
  }
}
