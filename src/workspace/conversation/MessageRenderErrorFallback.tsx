/*
 * Shows a general notice with a retry button in place of a failed message, and keeps the technical
 * error text in the button's tooltip.
 */
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { AppIcon } from '../../kit/icons/AppIcon';
import { useDelayedTooltip } from '../../kit/tooltips/useDelayedTooltip';
import './MessageRenderErrorFallback.css';

interface MessageRenderErrorFallbackProps {
  error: Error;
  /**
   * Has to get the message rendered again, as nothing here does so.
   */
  onRetry: () => void;
}

/** Replaces a message that couldn't be rendered. */
export function MessageRenderErrorFallback({ error, onRetry }: MessageRenderErrorFallbackProps) {
  const { t } = useLocale();
  // Works only if the button gets `triggerProps` and `element` is rendered too.
  const tooltip = useDelayedTooltip(error.message);
  return (
    <div role="alert" className="qv-message-render-error">
      <AppIcon name="warning" size={16} />
      <div>
        <p className="qv-message-render-error-title">{t('chat.message_render_error.title')}</p>
        <p>{t('chat.message_render_error.hint')}</p>
      </div>
      <Button size="small" onClick={onRetry} {...tooltip.triggerProps}>
        {t('chat.retry')}
      </Button>
      {tooltip.element}
    </div>
  );
}
