import { exposeBridge } from './exposeBridge';
import { createMascotBridge } from './mascotBridge';

exposeBridge('desktopZibboAPI', createMascotBridge);
