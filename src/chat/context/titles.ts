import { t } from '../../i18n/translate';

export function defaultConversationTitle(): string {
  return t('chat.new_conversation');
}
