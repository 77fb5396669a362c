import { startPopupSession } from '../windows/popup/popupSession';

export { ModelTooltipWindow as Root } from '../windows/modelTooltip/ModelTooltipWindow';

export function start(): void {
  startPopupSession('model-tooltip');
}
