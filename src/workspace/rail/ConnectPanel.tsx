/*
 * Shows a menu with the sources for files and a few suggested apps. Every choice that leads
 * elsewhere first calls `onChosen`, and then opens its target through a window event, a callback
 * or the chat view. The state of the connectors comes from their store, so a row changes while the
 * menu is open, for example from a button to a spinner.
 */
import { useChatStore } from '../../chat/chatStore';
import { ConnectorLogo } from '../../connectors/ConnectorLogo';
import { type ConnectorCatalogEntry, suggestedConnectors } from '../../connectors/connectorCatalog';
import { useConnectorsStore } from '../../connectors/connectorsStore';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';

/**
 * Limits the suggestions. The last row of the menu leads to the others.
 */
const RAIL_FEATURED_APPS_MAX = 6;

interface ConnectPanelProps {
  anchorEl: HTMLElement;
  onClose: () => void;
  /** Called when the user has chosen something, before that opens. */
  onChosen: () => void;
  /**
   * Called after `onChosen`, as for the other rows.
   */
  onPickFromLibrary: () => void;
}

/** The menu for adding files to the conversation, and for connecting apps. */
export function ConnectPanel({ anchorEl, onClose, onChosen, onPickFromLibrary }: ConnectPanelProps) {
  const { t } = useLocale();
  // Without cloud connectors, or before their catalogue is there, the list of apps is empty, and a
  // disabled row takes its place.
  const cloudCatalog = useConnectorsStore((state) => (state.cloudEnabled ? state.cloudCatalog : null));
  const apps = cloudCatalog ? suggestedConnectors(cloudCatalog).slice(0, RAIL_FEATURED_APPS_MAX) : [];
  const row = (icon: AppIconName, label: string, open: () => void) => (
    <button
      type="button"
      className="qv-menu-item"
      onClick={() => {
        // Must come before `open`, as the caller relies on hearing of the choice first.
        onChosen();
        open();
      }}
    >
      <AppIcon name={icon} size={15} />
      <span className="qv-menu-item-label">{label}</span>
    </button>
  );

  return (
    <PopoverMenu
      anchorEl={anchorEl}
      placement="beside"
      solid
      role="dialog"
      ariaLabel={t('web.rail.connect')}
      className="qv-connect-panel"
      onClose={onClose}
    >
      <div className="qv-menu-heading">{t('connectors.panel.sources')}</div>
      {row('paperclip', t('connectors.panel.add_files'), () =>
        window.dispatchEvent(new CustomEvent('qv:composer-open-picker')),
      )}
      {row('folder', t('connectors.panel.from_library'), onPickFromLibrary)}
      <div className="qv-menu-heading">{t('connectors.panel.apps')}</div>
      <p className="qv-connect-hint">{t('connectors.panel.apps_hint')}</p>
      {apps.map((app) => (
        <RailConnectAppRow key={app.id} app={app} onChosen={onChosen} />
      ))}
      {apps.length === 0 && (
        <button type="button" disabled className="qv-menu-item">
          {t('connectors.action.coming_soon')}
        </button>
      )}
      {row('connectors', t('connectors.panel.browse_all'), () => {
        // Otherwise, the page might still show a single app.
        useConnectorsStore.getState().selectConnector(null);
        // The selection is cleared before the page is shown, so the page starts with the full
        // list.
        showConnectors();
      })}
    </PopoverMenu>
  );
}

function RailConnectAppRow({ app, onChosen }: { app: ConnectorCatalogEntry; onChosen: () => void }) {
  const { t } = useLocale();
  // Undefined for an app without an instance, which then gets the connect button.
  const instance = useConnectorsStore((state) => state.instances[app.id]);
  const name = t(app.nameKey);
  const label = (
    <>
      <ConnectorLogo logoId={app.logoId} size={18} />
      <span className="qv-menu-item-label">{name}</span>
    </>
  );
  // The status alone isn't enough: a connected app without a cloud connection still shows the
  // button.
  if (instance?.status === 'connected' && instance.cloudConnectionId) {
    return (
      <button
        type="button"
        className="qv-menu-item"
        aria-label={t('connectors.reference.open_details', { name })}
        onClick={() => {
          onChosen();
          // Selects the app before the page opens, so that it shows this app's details.
          useConnectorsStore.getState().selectConnector(app.id);
          showConnectors();
        }}
      >
        {label}
        <AppIcon name="check" size={15} className="qv-menu-item-check" />
      </button>
    );
  }

  // Keeps the menu open unless the app asks for a token. The row then shows the progress itself,
  // through the status in the store.
  function connect() {
    // The store is read again after this call, because the state fetched before it wouldn't have
    // the new `tokenPromptId`. The id is compared with this app's, so a prompt for another app
    // doesn't close the menu.
    useConnectorsStore.getState().connect(app.id);
    // The token dialog opens on the connectors page.
    if (useConnectorsStore.getState().tokenPromptId !== app.id) return;
    onChosen();
    showConnectors();
  }
  return (
    <div className="qv-connect-app">
      {label}
      {instance?.status === 'connecting' ? (
        <span role="img" aria-label={t('connectors.status.connecting')}>
          <AppIcon name="loading" size={15} className="qv-spin" />
        </span>
      ) : (
        <Button size="small" aria-label={`${t('connectors.action.connect')}: ${name}`} onClick={connect}>
          {t('connectors.action.connect')}
        </Button>
      )}
    </div>
  );
}

/**
 * Only switches the view. What the page shows depends on the selection, so callers that need a
 * certain one set it first.
 */
function showConnectors() {
  useChatStore.getState().setChatView('connectors');
}
