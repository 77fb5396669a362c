import { answerMenuKeys } from './answerMenuKeys';
import { exposeBridge } from './exposeBridge';
import { createMainWindowBridge } from './mainWindowBridge';

exposeBridge('desktopBridge', (link) => {
  answerMenuKeys(link);
  return createMainWindowBridge(link);
});
