/*
 * Renders connectors as a grid of cells, and provides the status label that the detail page uses
 * too. A cell opens the detail page through selectConnector, or starts a connection through
 * connect. Both are actions of the store, so their outcome arrives with the next connectors prop.
 */
import { ConnectorLogo } from '../../connectors/ConnectorLogo';
import { useConnectorsStore } from '../../connectors/connectorsStore';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { AppIcon } from '../../kit/icons/AppIcon';
import type { ShownConnector } from './listConnectors';

export function ConnectorGrid({ connectors }: { connectors: readonly ShownConnector[] }) {
  return (
    <ul className="qv-connector-grid">
      {connectors.map((connector) => (
        <ConnectorCell key={connector.id} connector={connector} />
      ))}
    </ul>
  );
}

function ConnectorCell({ connector }: { connector: ShownConnector }) {
  const { t } = useLocale();
  const { id, name, description, logoId, instance, isOffered } = connector;
  const { connect, selectConnector } = useConnectorsStore.getState();
  const isBroken = instance?.status === 'error';
  // The button that opens the page is an empty one beside the content, not around it, because a
  // button must not contain another button. At the end of the cell, an instance without an error
  // shows its status. Otherwise there is a connect button if isOffered, or nothing.
  return (
    <li className={isBroken ? 'qv-connector is-broken' : 'qv-connector'}>
      <button type="button" className="qv-connector-open" aria-label={name} onClick={() => selectConnector(id)} />
      <span className="qv-connector-logo">
        <ConnectorLogo logoId={logoId} size={22} />
      </span>
      <span className="qv-connector-text">
        <span className="qv-truncate">{name}</span>
        <small className="qv-truncate">
          {isBroken ? t('connectors.status.error') : (instance?.accountLabel ?? description)}
        </small>
      </span>
      {instance && !isBroken ? (
        <ConnectorStatus status={instance.status} />
      ) : isOffered ? (
        <Button size="small" aria-label={`${t(actionOf(isBroken))}: ${name}`} onClick={() => connect(id)}>
          {t(actionOf(isBroken))}
        </Button>
      ) : null}
    </li>
  );
}

/**
 * The literal types keep the exact label keys, which a plain string type would lose.
 */
const actionOf = (isBroken: boolean) =>
  isBroken ? ('connectors.action.reconnect' as const) : ('connectors.action.connect' as const);

/**
 * Any status but 'connecting' gets the check icon. The callers keep 'error' away from here: the
 * cell leaves out broken instances, and the detail page passes 'connected' alone.
 */
export function ConnectorStatus({ status }: { status: 'connecting' | 'connected' | 'error' }) {
  const { t } = useLocale();
  const isConnecting = status === 'connecting';
  return (
    <span className={`qv-connector-state qv-connector-state--${status}`}>
      <AppIcon name={isConnecting ? 'loading' : 'check'} size={13} className={isConnecting ? 'qv-spin' : undefined} />
      {t(`connectors.status.${status}`)}
    </span>
  );
}
