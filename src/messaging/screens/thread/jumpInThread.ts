import { showToast } from '../../../foundation/toastStore';
import { t } from '../../../i18n/translate';
import { jumpToMessage } from '../../../places/jumpToMessage';
import { useImStore } from '../../imStore';

/** Leaves space for the title and the pins. */
const PLACE = { scrollMarginTop: '120px' };

/** Scrolls to a message of the open thread, after loading it if necessary. */
export async function jumpInThread(conversationId: string, messageId: string): Promise<void> {
  if (jumpToMessage(messageId, PLACE)) return;
  const message = await useImStore.getState().fetchMessage(conversationId, messageId);
  if (message) requestAnimationFrame(() => jumpToMessage(messageId, PLACE));
  else showToast(t('messages.reply.unavailable'), 'info');
}
