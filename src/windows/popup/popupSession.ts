import { create } from 'zustand';
import type { DesktopSessionSnapshot } from '../../../common/bridge/bridgeTypes';
import { showLastTheme, showTheme, watchSystemTheme } from '../../foundation/appSettings/theme';
import type { ModelDescriptor } from '../../foundation/records/model';
import { setLocale } from '../../i18n/localeStore';

interface PopupSession {
  /** Empty until the main window has sent its models. */
  catalog: readonly ModelDescriptor[];
  pinnedModelIds: readonly string[];
  availableApiModelIds: readonly string[];
  /** The model selected in the main window. */
  currentModelId: string;
  ownServerModelIds: readonly string[];
}

export const usePopupSession = create<PopupSession>()(() => ({
  catalog: [],
  pinnedModelIds: [],
  availableApiModelIds: [],
  currentModelId: '',
  ownServerModelIds: [],
}));

/** Keeps the models, theme, font and language of a popup equal to the main window's. `name` is for the log. */
export function startPopupSession(name: string): void {
  watchSystemTheme(showLastTheme);
  const bridge = window.desktopBridge;
  bridge?.on('desktop-session:snapshot', takeSnapshot);
  bridge?.invoke('desktop-session:get').then(takeSnapshot, (error: unknown) => {
    console.warn(`[${name}] Authenticated model snapshot unavailable:`, error);
  });
}

function takeSnapshot(snapshot: DesktopSessionSnapshot): void {
  const { catalog, pinnedModelIds, availableApiModelIds, currentModelId, ownServerModelIds = [], look } = snapshot;
  // The main window sends its own model records.
  const models = catalog as unknown as ModelDescriptor[];
  usePopupSession.setState({
    catalog: models,
    pinnedModelIds,
    availableApiModelIds,
    currentModelId,
    ownServerModelIds,
  });
  if (!look) return;
  showTheme(look.theme);
  document.documentElement.dataset.uiFont = look.uiFont;
  setLocale(look.locale);
}
