import { showToast } from '../../../foundation/toastStore';
import { t } from '../../../i18n/translate';
import { jumpToMessage } from '../../../places/jumpToMessage';
import { useImStore } from '../../imStore';

/** Leaves the title and the pins free. */
const PLACE = { scrollMarginTop: '120px' };

/** Brings a message of the open thread into view, also one that has to be asked for. */
export async function jumpInThread(conversationId: string, messageId: string): Promise<void> {
  if (jumpToMessage(messageId, PLACE)) return;
  const message = await useImStore.getState().fetchMessage(conversationId, messageId);
  if (message) requestAnimationFrame(() => jumpToMessage(messageId, PLACE));
  else showToast(t('messages.reply.unavailable'), 'info');
}
