import { useChatStore } from '../../../chat/chatStore';
import { useLocale } from '../../../i18n/localeStore';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { ToggleSwitch } from '../../../kit/ToggleSwitch';

/** For models whose thinking has no levels. */
export function ThinkingRow({ isFixed }: { isFixed: boolean }) {
  const { t } = useLocale();
  const isOn = useChatStore((state) => state.thinkingEnabled);
  const setThinkingEnabled = useChatStore((state) => state.setThinkingEnabled);
  const label = t('model_selector.thinking');
  return (
    <div className="qv-model-menu-thinking">
      <AppIcon name="idea" size={15} color={isFixed || isOn ? 'var(--text-info)' : 'var(--text-secondary)'} />
      <span className="qv-menu-item-label">{label}</span>
      {isFixed ? (
        <span className="qv-menu-item-hint">{t('model_selector.thinking_always_on')}</span>
      ) : (
        <ToggleSwitch checked={isOn} onChange={setThinkingEnabled} ariaLabel={label} />
      )}
    </div>
  );
}
