import type { ScreenshotLabels } from '../../../common/bridge/bridgeTypes';
import { detectPlatform } from '../../foundation/device/runtime';
import { t } from '../../i18n/translate';

/** Returns the translated texts of the host's capture overlay, which has no translations itself. */
export function getScreenshotToolLabels(): ScreenshotLabels {
  const shortcut = detectPlatform() === 'mac' ? '⌘+C' : 'Ctrl+C';
  return {
    rectangle: t('screenshot.tool.rectangle'),
    text: t('screenshot.tool.text'),
    undo: t('screenshot.tool.undo'),
    redo: t('screenshot.tool.redo'),
    download: t('screenshot.tool.download'),
    cancel: t('screenshot.tool.cancel'),
    confirm: t('screenshot.tool.confirm'),
    copyColorHint: t('screenshot.loupe.copy_color_hint', { shortcut }),
    copied: t('screenshot.loupe.copied'),
  };
}
