import { popupWindow } from './popupWindow';

export const modelTooltipWindow = popupWindow('model tooltip', {
  kind: 'tooltip',
  width: 240,
  height: 80,
  cornerRadius: 12,
});
