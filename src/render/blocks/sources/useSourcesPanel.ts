import { useChatStore } from '../../../chat/chatStore';

/** The panel with the sources of a reply, for the buttons that open and close it. */
export function useSourcesPanel(messageId: string | undefined) {
  const isOpen = useChatStore((state) => messageId !== undefined && state.sourcesPanelMessageId === messageId);
  const toggle = () => useChatStore.getState().setSourcesPanel(isOpen ? null : (messageId ?? null));
  return { isOpen, toggle };
}
