/*
 * Renders the details of one connector and the buttons that change its connection. What appears is
 * derived in each render from the status of the instance, and from whether the connector comes
 * from the catalog (entry) or was added by the user (custom). The buttons call actions of the
 * connectors store. Nothing is kept locally, so progress and errors come back through the
 * connector prop.
 */
import { ConnectorLogo } from '../../connectors/ConnectorLogo';
import { useConnectorsStore } from '../../connectors/connectorsStore';
import { useLocale } from '../../i18n/localeStore';
import type { LabelKey } from '../../i18n/translate';
import { Button } from '../../kit/Button';
import { AppIcon } from '../../kit/icons/AppIcon';
import { ConnectorStatus } from './ConnectorGrid';
import type { ShownConnector } from './listConnectors';

/**
 * Names for the note at the bottom of the page. A type that isn't listed, such as 'none', gives
 * undefined, and the note is left out.
 */
const METHODS: Record<string, string> = { oauth2: 'OAuth', api_key: 'API key', token: 'Bearer token' };

/** The page of one app: what it may do, and how it is connected. */
export function ConnectorDetail({ connector }: { connector: ShownConnector }) {
  const { t } = useLocale();
  const { id, name, description, logoId, instance, entry, custom, isOffered } = connector;
  // Taken from the store without subscribing. selectConnector(null) leads back to the directory,
  // since ConnectorsPage then finds no selected connector.
  const { connect, disconnect, selectConnector } = useConnectorsStore.getState();
  // Undefined without an instance. The header then offers to connect, if isOffered allows it.
  const status = instance?.status;
  // A custom server has no entry and thus no scopes, so the permissions section is left out.
  const scopes: readonly LabelKey[] = entry?.scopes ?? [];
  // Includes expired and failed connections, which could otherwise never be removed.
  const canDisconnect = status !== 'connecting' && (custom || instance?.cloudConnectionId);
  // The type of a custom server comes first. For a catalog app, custom is undefined and the entry
  // decides.
  const method = METHODS[custom?.authType ?? entry?.authType ?? ''];
  // The disconnect action serves three purposes: removing a custom server, disconnecting an app,
  // and cancelling while 'connecting', when canDisconnect hides the button for the first two. A
  // catalog app with the status 'error' and a cloudConnectionId can be disconnected and, if
  // offered, reconnected. Without that ID, the button reads as a first connection, and there is
  // nothing to disconnect.
  return (
    <>
      <button type="button" className="qv-chip qv-back" onClick={() => selectConnector(null)}>
        <AppIcon name="arrowLeft" size={15} />
        {t('connectors.title')}
      </button>
      <div className="qv-page qv-connector-page">
        <header className="qv-connector-hero">
          <span className="qv-connector-logo">
            <ConnectorLogo logoId={logoId} size={31} />
          </span>
          <div>
            <h1 className="qv-page-title">{name}</h1>
            <p>{description}</p>
          </div>
          {status === 'connected' && <ConnectorStatus status="connected" />}
          {canDisconnect && (
            <Button onClick={() => disconnect(id)}>
              {custom ? t('connectors.detail.remove') : t('connectors.action.disconnect')}
            </Button>
          )}
          {status !== 'connected' && isOffered && (
            <Button
              variant={status === 'connecting' ? 'plain' : 'primary'}
              busy={status === 'connecting'}
              onClick={() => connect(id)}
            >
              {t(
                status === 'connecting'
                  ? 'connectors.status.connecting'
                  : instance?.cloudConnectionId
                    ? 'connectors.action.reconnect'
                    : 'connectors.action.connect',
              )}
            </Button>
          )}
        </header>
        {status === 'error' && (
          <p role="alert" className="qv-notice qv-notice--danger qv-connector-fault">
            <AppIcon name="error" size={15} />
            {instance?.errorMessage ?? t('connectors.status.error')}
          </p>
        )}
        {status === 'connecting' && (
          <div role="status" className="qv-connector-wait">
            <AppIcon name="globe" size={18} />
            <div>
              <p className="shimmer">{t('auth.desktop_oauth.opening', { provider: name })}</p>
              <p>{t('auth.desktop_oauth.confirm_browser')}</p>
            </div>
            <Button onClick={() => disconnect(id)}>{t('common.cancel')}</Button>
          </div>
        )}
        {scopes.length > 0 && (
          <section className="settings-section">
            <h2 className="qv-section-title">{t('connectors.detail.permissions')}</h2>
            <div className="qv-connector-card">
              {scopes.map((scope) => (
                <div key={scope} className="qv-scope">
                  {status === 'connected' && <AppIcon name="check" size={15} />}
                  {t(scope)}
                </div>
              ))}
            </div>
          </section>
        )}
        {custom && (
          <section className="settings-section">
            <h2 className="qv-section-title">{t('connectors.detail.endpoint')}</h2>
            <div className="qv-connector-card">
              <div className="qv-scope selectable">{custom.url}</div>
            </div>
          </section>
        )}
        {method && (
          <p className="qv-connector-note">
            {t('connectors.detail.auth_via', { method })} {t('connectors.detail.auth_note')}
          </p>
        )}
      </div>
    </>
  );
}
