import { startPopupSession } from '../windows/popup/popupSession';

export { ModelDropdownWindow as Root } from '../windows/modelPicker/ModelDropdownWindow';

export function start(): void {
  startPopupSession('model-dropdown');
}
