import { keepFocusPlace } from '../kit/dialogs/keepFocusPlace';
import { startPopupSession } from '../windows/popup/popupSession';

export { ModelDropdownWindow as Root } from '../windows/modelPicker/ModelDropdownWindow';

export function start(): void {
  keepFocusPlace();
  startPopupSession('model-dropdown');
}
