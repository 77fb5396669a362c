/*
 * Selects the connector that a reference points to, then announces on the window that the
 * connectors should open.
 */
import type { ConnectorReference } from '../foundation/records/connectorReference';
import { useConnectorsStore } from './connectorsStore';

export function openConnectorDetails({
  connectionId,
  connectorId,
}: Pick<ConnectorReference, 'connectionId' | 'connectorId'>): void {
  const { instances, selectConnector } = useConnectorsStore.getState();
  const instance = Object.values(instances).find((it) => it.cloudConnectionId === connectionId);
  // 'custom' is shared by many servers, so without an instance nothing is selected.
  selectConnector(instance?.connectorId ?? (connectorId === 'custom' ? null : connectorId));
  window.dispatchEvent(new CustomEvent('quorvanel:open-connectors'));
}
