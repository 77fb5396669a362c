/*
 * Gives the share dialogs a common top row with an icon, a title and a close button.
 */
import { useLocale } from '../../i18n/localeStore';
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import './shareDialogs.css';

interface ShareDialogHeaderProps {
  /**
   * Has to be the id that the surrounding Dialog gets as labelledBy, since the heading carries it
   * and so names the dialog.
   */
  titleId: string;
  title: string;
  icon: AppIconName;
  className?: string;
  onClose: () => void;
}

export function ShareDialogHeader({ titleId, title, icon, className = '', onClose }: ShareDialogHeaderProps) {
  const { t } = useLocale();
  return (
    <div className={`qv-share-dialog-header ${className}`.trimEnd()}>
      <AppIcon name={icon} size={17} />
      <h2 id={titleId} className="qv-dialog-title">
        {title}
      </h2>
      <TooltipIconButton label={t('common.close')} icon="close" onClick={onClose} />
    </div>
  );
}
