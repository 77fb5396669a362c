import { exposeBridge } from './exposeBridge';
import { createMainWindowBridge } from './mainWindowBridge';

exposeBridge('desktopBridge', createMainWindowBridge);
