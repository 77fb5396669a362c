import { useChatStore } from '../../chat/chatStore';
import { useLocale } from '../../i18n/localeStore';
import { DockedComposer } from './DockedComposer';

/** An empty chat, with the message field at the same place as in an open conversation. */
export function BlankChatView() {
  const { t } = useLocale();
  // For an image model, the message field has its own placeholder.
  const isForImages = useChatStore((state) => state.currentModel.modelKind === 'image');
  return <DockedComposer placeholder={isForImages ? undefined : t('chat.input.placeholder')} />;
}
