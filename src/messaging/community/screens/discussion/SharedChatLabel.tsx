import { useLocale } from '../../../../i18n/localeStore';
import { AppIcon } from '../../../../kit/icons/AppIcon';
import type { SharedChat } from './sharedChat';

/** What the button of an attached chat says: its title, if that is public, and the number of messages. */
export function SharedChatLabel({ chat }: { chat: SharedChat }) {
  const { t } = useLocale();
  return (
    <>
      <AppIcon name="chats" size={15} />
      {chat.title && (
        <b className="qv-truncate" dir="auto">
          {chat.title}
        </b>
      )}
      {t('community.artifact.messages', { count: chat.messages.length })}
    </>
  );
}
