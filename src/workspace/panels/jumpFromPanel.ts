import { useChatStore } from '../../chat/chatStore';
import { BELOW_HEADER, jumpToMessage } from '../../places/jumpToMessage';

/** Shows a message below the header of the conversation. A panel that lies over the conversation would cover it. */
export function jumpFromPanel(messageId: string): void {
  if (document.querySelector('.qv-side-panel.is-open.is-overlay')) useChatStore.getState().setRightPanelTab(null);
  jumpToMessage(messageId, { scrollMarginTop: BELOW_HEADER });
}
