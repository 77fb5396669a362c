import { popupWindow } from './popupWindow';

export const quickAskWindow = popupWindow('Quick Ask', { kind: 'popup', width: 720, height: 100, cornerRadius: 18 });
