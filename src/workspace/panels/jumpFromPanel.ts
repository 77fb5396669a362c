import { BELOW_HEADER, jumpToMessage } from '../../places/jumpToMessage';

/** Shows a message below the header of the conversation. */
export function jumpFromPanel(messageId: string): void {
  jumpToMessage(messageId, { scrollMarginTop: BELOW_HEADER });
}
