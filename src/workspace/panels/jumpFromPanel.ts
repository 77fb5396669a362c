import { jumpToMessage } from '../../shell/jumpToMessage';

/** Shows a message below the header of the conversation. */
export function jumpFromPanel(messageId: string): void {
  jumpToMessage(messageId, { scrollMarginTop: 'calc(var(--qv-web-header-h, 0px) + 28px)' });
}
