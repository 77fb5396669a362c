/*
 * Connects a toggle chip to the web search flag of the chat store: it shows the stored value, and
 * a click writes the opposite of the value last rendered.
 */
import { useChatStore } from '../../chat/chatStore';
import { useLocale } from '../../i18n/localeStore';
import { ToggleChip } from './ToggleChip';

export function WebSearchChip({ compact }: { compact: boolean }) {
  const { t } = useLocale();
  const isOn = useChatStore((state) => state.webSearchEnabled);
  const setWebSearchEnabled = useChatStore((state) => state.setWebSearchEnabled);
  return (
    <ToggleChip
      icon="globe"
      label={t('chat.input.web_search_toggle')}
      tooltip={t('chat.input.web_search_tooltip')}
      active={isOn}
      onToggle={() => setWebSearchEnabled(!isOn)}
      compact={compact}
    />
  );
}
