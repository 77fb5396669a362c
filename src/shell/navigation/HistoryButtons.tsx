/*
 * Draws the back and forward buttons from the controls of the navigation history. The component
 * keeps no state of its own: a button is disabled exactly while the history has no route in its
 * direction.
 */
import { useLocale } from '../../i18n/localeStore';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import type { NavigationControls } from './useNavigationHistory';

export function HistoryButtons({ history }: { history: NavigationControls }) {
  const { t } = useLocale();
  return (
    <>
      <TooltipIconButton
        label={t('common.back')}
        icon="arrowLeft"
        disabled={!history.canNavigateBack}
        onClick={history.navigateBack}
      />
      <TooltipIconButton
        label={t('common.forward')}
        icon="arrowRight"
        disabled={!history.canNavigateForward}
        onClick={history.navigateForward}
      />
    </>
  );
}
