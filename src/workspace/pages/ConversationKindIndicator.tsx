/*
 * Draws the small icon for a conversation's kind, with one translated label used both as the
 * accessible name and as the delayed tooltip. The variant sets the size, and whether the icon can
 * take the keyboard focus: just the header one can, as `ThreadRow` places the list one inside a
 * button.
 */
import type { Conversation } from '../../foundation/records/conversation';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { useDelayedTooltip } from '../../kit/tooltips/useDelayedTooltip';
import './ConversationKindIndicator.css';

interface ConversationKindIndicatorProps {
  kind: Conversation['kind'];
  variant?: 'header' | 'list' | 'sidebar';
}

const ICON_SIZES = { header: 16, list: 15, sidebar: 13 };

/** An icon that shows whether a conversation is a chat or a Work task. */
export function ConversationKindIndicator({ kind, variant = 'header' }: ConversationKindIndicatorProps) {
  const { t } = useLocale();
  // Any kind other than `work` gets the chat label, and the icon below follows the same rule.
  const label = t(kind === 'work' ? 'conversation.work_identity_tooltip' : 'conversation.chat_identity_tooltip');
  const tooltip = useDelayedTooltip(label);
  return (
    <span
      role="img"
      aria-label={label}
      className="qv-web-convo-kind-indicator"
      tabIndex={variant === 'header' ? 0 : undefined}
      {...tooltip.triggerProps}
    >
      <AppIcon name={kind === 'work' ? 'work' : 'chat'} size={ICON_SIZES[variant]} strokeWidth={1.7} />
      {tooltip.element}
    </span>
  );
}
