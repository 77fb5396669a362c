import { exposeBridge } from './exposeBridge';
import { createScreenshotBridge } from './screenshotBridge';

exposeBridge('screenshotAPI', createScreenshotBridge);
