/*
 * Draws the switch for anonymous mode as a ToggleChip with its own icon and texts. The caller
 * holds the state and changes it in onToggle.
 */
import { useLocale } from '../../i18n/localeStore';
import { ToggleChip } from './ToggleChip';

interface AnonymousToggleProps {
  active: boolean;
  onToggle: () => void;
  compact: boolean;
}

export function AnonymousToggle(props: AnonymousToggleProps) {
  const { t } = useLocale();
  return (
    <ToggleChip
      icon="hatGlasses"
      label={t('chat.input.anonymous_toggle')}
      tooltip={t('chat.input.anonymous_tooltip')}
      className="qv-toggle-chip--anonymous"
      {...props}
    />
  );
}
