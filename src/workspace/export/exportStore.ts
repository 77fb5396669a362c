import { create } from 'zustand';
import { useChatStore } from '../../chat/chatStore';
import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';
import { canvasToPdf } from './canvasToPdf';
import { conversationToMarkdown } from './conversationToMarkdown';
import { exportFileName } from './exportFileName';
import { canvasToPng, saveExport } from './saveExport';

export type ExportFormat = 'md' | 'pdf' | 'png';

interface ExportState {
  /** A picture or PDF is being made, one at a time. */
  isExporting: boolean;
  /** Saves the open conversation as a file. */
  exportConversation(format: ExportFormat): Promise<void>;
}

export const useExportStore = create<ExportState>()((set, get) => ({
  isExporting: false,

  async exportConversation(format) {
    const { conversations, selectedConversationId, messagesMap } = useChatStore.getState();
    const conversation = conversations.find(({ id }) => id === selectedConversationId);
    if (!conversation) return;
    const messages = messagesMap[conversation.id] ?? [];
    const fileName = exportFileName(conversation.title, format);

    if (format === 'md') {
      const text = conversationToMarkdown(conversation, messages);
      await saveExport(new Blob([text], { type: 'text/markdown;charset=utf-8' }), fileName);
      return;
    }
    if (get().isExporting) return;
    set({ isExporting: true });
    showToast(t('web.rail.exporting'), 'info');
    try {
      const { drawConversation } = await import('./drawConversation');
      const canvas = await drawConversation(conversation, messages);
      await saveExport(format === 'pdf' ? await canvasToPdf(canvas) : await canvasToPng(canvas), fileName);
    } catch (error) {
      const isTooLong = error instanceof Error && error.name === 'ExportTooLongError';
      if (!isTooLong) console.error('[export] The conversation could not be exported:', error);
      showToast(t(isTooLong ? 'web.rail.export_too_long' : 'web.rail.export_failed'), 'error');
    } finally {
      set({ isExporting: false });
    }
  },
}));
