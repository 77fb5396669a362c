import { create } from 'zustand';
import { chatServices } from '../../chat/chatServices';
import { useChatStore } from '../../chat/chatStore';
import type { Conversation } from '../../foundation/records/conversation';
import type { Message } from '../../foundation/records/message';
import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';
import { canvasToPdf } from './canvasToPdf';
import { conversationToMarkdown } from './conversationToMarkdown';
import { exportFileName } from './exportFileName';
import { canvasToPng, saveExport } from './saveExport';

export type ExportFormat = 'md' | 'pdf' | 'png';

interface ExportState {
  /** Whether an image or PDF is being created. Only one can be at a time. */
  isExporting: boolean;
  /** Saves the open conversation as a file. */
  exportConversation(format: ExportFormat): Promise<void>;
}

export const useExportStore = create<ExportState>()((set, get) => ({
  isExporting: false,

  async exportConversation(format) {
    const { conversations, selectedConversationId } = useChatStore.getState();
    const conversation = conversations.find(({ id }) => id === selectedConversationId);
    const isDrawn = format !== 'md';
    if (!conversation || (isDrawn && get().isExporting)) return;
    if (isDrawn) {
      set({ isExporting: true });
      showToast(t('web.rail.exporting'), 'info');
    }
    try {
      const file = await makeFile(format, conversation, await readMessages(conversation.id));
      await saveExport(file, exportFileName(conversation.title, format));
    } catch (error) {
      const isTooLong = error instanceof Error && error.name === 'ExportTooLongError';
      if (!isTooLong) console.error('[export] The conversation could not be exported:', error);
      showToast(t(isTooLong ? 'web.rail.export_too_long' : 'web.rail.export_failed'), 'error');
    } finally {
      if (isDrawn) set({ isExporting: false });
    }
  },
}));

async function makeFile(format: ExportFormat, conversation: Conversation, messages: readonly Message[]): Promise<Blob> {
  if (format === 'md') {
    return new Blob([conversationToMarkdown(conversation, messages)], { type: 'text/markdown;charset=utf-8' });
  }
  const { renderConversationExportCanvas } = await import('./renderConversationExportCanvas');
  const { canvas, figures } = await renderConversationExportCanvas(conversation, messages);
  return format === 'pdf' ? canvasToPdf(canvas, undefined, undefined, figures) : canvasToPng(canvas);
}

/** Loads the messages if necessary. Rejects if they can't be read, so that no empty file is saved instead. */
async function readMessages(conversationId: string): Promise<readonly Message[]> {
  const held = () => useChatStore.getState().messagesMap[conversationId];
  if (!held()) await chatServices().loadMessages(conversationId);
  const messages = held();
  if (!messages) throw new Error(`The messages of ${conversationId} are not there`);
  return messages;
}
