import type { HostChannels } from '../hostChannels';
import type { DesktopUpdateController } from './desktopUpdateController';

export function registerUpdateIpc({ answer }: Pick<HostChannels, 'answer'>, controller: DesktopUpdateController): void {
  const access = (label: string) => ({ from: ['main'], label }) as const;
  answer('desktop-update:get-state', access('Desktop update state'), () => controller.getState());
  answer('desktop-update:check', access('Desktop update check'), () => controller.checkForUpdates());
  answer('desktop-update:download', access('Desktop update download'), () => controller.downloadUpdate());
  answer('desktop-update:restart', access('Desktop update restart'), () => controller.restartAndInstall());
}
