import { showToast } from '../../../foundation/toastStore';
import { t } from '../../../i18n/translate';
import { useImStore } from '../../imStore';
import type { ImMessage } from '../../wire/messages';

export async function toggleReaction({ conversation_id: id, id: messageId }: ImMessage, emoji: string): Promise<void> {
  if (!(await useImStore.getState().toggleReaction(id, messageId, emoji))) {
    showToast(t('messages.reaction.error'), 'error');
  }
}
