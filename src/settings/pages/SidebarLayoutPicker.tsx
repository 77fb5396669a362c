/*
 * Lets the user choose the layout of the sidebar from small pictures built out of plain elements
 * and styled by class names. The chosen layout is read from the app settings store, and selecting
 * a radio button writes the new one there at once.
 */
import { useId } from 'react';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { useLocale } from '../../i18n/localeStore';
import './SidebarLayoutPicker.css';

/**
 * Each name is the stored value, the ending of the picture's class name and the ending of the
 * label's text key. A new layout needs all three.
 */
const LAYOUTS = ['attached', 'floating'] as const;

/** The choice between the sidebar's layouts, each shown as a small image of the window. */
export function SidebarLayoutPicker() {
  const { t } = useLocale();
  const webSidebarLayout = useAppSettingsStore((state) => state.webSidebarLayout);
  const { setWebSidebarLayout } = useAppSettingsStore.getState();
  // Radio buttons with the same name exclude each other, so the name must be unique to this picker
  // in the document.
  const groupName = useId();
  return (
    <div role="radiogroup" aria-label={t('settings.general.sidebar_layout')} className="settings-layouts">
      {LAYOUTS.map((layout) => (
        <label key={layout} className="settings-layout">
          <span className={`settings-layout-picture settings-layout-picture--${layout}`}>
            <span className="settings-layout-rail">
              <i /> <i /> <i /> <i />
            </span>
            <span className="settings-layout-canvas">
              <i /> <i /> <i /> <i />
            </span>
          </span>
          <span className="settings-layout-label">
            <input
              type="radio"
              className="qv-radio"
              name={groupName}
              checked={layout === webSidebarLayout}
              onChange={() => setWebSidebarLayout(layout)}
            />
            {t(`settings.general.sidebar_layout_${layout}`)}
          </span>
        </label>
      ))}
    </div>
  );
}
