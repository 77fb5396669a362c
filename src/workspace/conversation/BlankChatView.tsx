import { useChatStore } from '../../chat/chatStore';
import { useLocale } from '../../i18n/localeStore';
import { DockedComposer } from './DockedComposer';

/** An empty chat, with the message field where an open conversation has it. */
export function BlankChatView() {
  const { t } = useLocale();
  // An image model has an invitation of its own.
  const isForImages = useChatStore((state) => state.currentModel.modelKind === 'image');
  return <DockedComposer placeholder={isForImages ? undefined : t('chat.input.placeholder')} />;
}
