/*
 * Draws a sparkle icon whose wrapper has the role of an image, so that screen readers announce the
 * same translated text that the tooltip shows.
 */
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';

/** Marks a file that was created by a model. */
export function GeneratedMark({ size, className }: { size: number; className?: string }) {
  const { t } = useLocale();
  return (
    <span
      role="img"
      className={className}
      aria-label={t('chat.files.origin_generated')}
      title={t('chat.files.origin_generated')}
    >
      <AppIcon name="sparkle" size={size} strokeWidth={2} />
    </span>
  );
}
