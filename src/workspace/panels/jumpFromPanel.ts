import { useChatStore } from '../../chat/chatStore';
import { BELOW_HEADER, jumpToMessage } from '../../places/jumpToMessage';

/** Scrolls to a message, below the header of the conversation. First closes a panel that would cover it. */
export function jumpFromPanel(messageId: string): void {
  if (document.querySelector('.qv-side-panel.is-open.is-overlay')) useChatStore.getState().setRightPanelTab(null);
  jumpToMessage(messageId, { scrollMarginTop: BELOW_HEADER });
}
