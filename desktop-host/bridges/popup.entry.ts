import { exposeBridge } from './exposeBridge';
import { createPopupBridge } from './popupBridge';

exposeBridge('desktopBridge', createPopupBridge);
