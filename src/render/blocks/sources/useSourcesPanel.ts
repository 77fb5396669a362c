import { useChatStore } from '../../../chat/chatStore';

/** Returns whether the panel with the sources of a reply is open, and a function that opens or closes it. */
export function useSourcesPanel(messageId: string | undefined) {
  const isOpen = useChatStore((state) => messageId !== undefined && state.sourcesPanelMessageId === messageId);
  const toggle = () => useChatStore.getState().setSourcesPanel(isOpen ? null : (messageId ?? null));
  return { isOpen, toggle };
}
