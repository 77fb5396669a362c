import { startPopupSession } from '../windows/popup/popupSession';

export { QuickAskWindow as Root } from '../windows/quickAsk/QuickAskWindow';

export function start(): void {
  startPopupSession('quick-ask');
}
