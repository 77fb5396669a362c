/*
 * Rebuilds the connector state from the cloud's list of connections in two passes. The first turns
 * each connection into an instance, and custom ones also into a record that reuses a matching
 * local record. The second carries over local entries that the cloud doesn't list. The inputs stay
 * unchanged.
 */
import type { ConnectorConnection } from '../foundation/api/connectorsApi';
import { createRandomId } from '../foundation/ids';
import { t } from '../i18n/translate';
import type { ConnectorInstance, ConnectorsState, CustomConnector } from './connectorsState';

type Merged = Pick<ConnectorsState, 'instances' | 'customConnectors'>;

/** Replaces the local connections with the cloud's, except for attempts that are still running or have just failed. */
export function mergeCloudConnections(
  { instances: known, customConnectors: knownCustom }: Merged,
  catalog: ConnectorsState['cloudCatalog'],
  connections: readonly ConnectorConnection[],
): Merged {
  const instances: Merged['instances'] = {};
  // Also tells the URL match below which local records are already taken, so two connections to
  // one URL get two records.
  const custom = new Map<string, CustomConnector>();

  for (const connection of connections) {
    if (connection.connector_id !== 'custom') {
      instances[connection.connector_id] = connectionToInstance(connection.connector_id, connection);
      continue;
    }
    // The connection id is tried first, so a record keeps its local id even if its server URL has
    // changed.
    const own =
      knownCustom.find(({ id }) => known[id]?.cloudConnectionId === connection.id) ??
      // Matched by URL, but a server that already has another connection is a different one.
      knownCustom.find(
        ({ id, url }) =>
          url === connection.server_url &&
          !custom.has(id) &&
          !connections.some((other) => other.id === known[id]?.cloudConnectionId),
      );
    const record = customConnectorOf(connection, own);
    custom.set(record.id, record);
    instances[record.id] = connectionToInstance(record.id, connection);
  }

  for (const [id, instance] of Object.entries(known)) {
    // An instance with a cloud id that the list lacks is dropped here, since the cloud no longer
    // reports it.
    if (Object.hasOwn(instances, id) || instance.cloudConnectionId || instance.status === 'connected') continue;
    const own = knownCustom.find((connector) => connector.id === id);
    if (own) custom.set(id, own);
    // Without a custom record or a catalog entry, nothing would describe the instance.
    if (own || Object.hasOwn(catalog, id)) instances[id] = instance;
  }
  return { instances, customConnectors: [...custom.values()].sort((a, b) => b.createdAt - a.createdAt) };
}

function connectionToInstance(connectorId: string, connection: ConnectorConnection): ConnectorInstance {
  const { id, status, tool_count: toolCount, created_at: createdAt, error_message: errorMessage } = connection;
  const isConnected = status === 'connected';
  const label =
    toolCount > 0 ? t('connectors.cloud.tools_count', { count: toolCount }) : t('connectors.status.connected');
  // Any status but 'connected' becomes 'error'. An empty error message becomes undefined.
  return {
    connectorId,
    status: isConnected ? 'connected' : 'error',
    connectedAt: timeOf(createdAt),
    accountLabel: isConnected ? label : undefined,
    errorMessage: status === 'expired' ? t('connectors.cloud.expired') : errorMessage || undefined,
    cloudConnectionId: id,
  };
}

function customConnectorOf(connection: ConnectorConnection, own: CustomConnector | undefined): CustomConnector {
  const { id, display_name: name, server_url: url, auth_type: authType, created_at: createdAt } = connection;
  // A local 'custom:x' keeps its id; an unmatched connection 'c1' becomes 'custom:c1'. An empty
  // name falls through to the next choice, but an empty URL is kept.
  return {
    id: own?.id ?? `custom:${id}`,
    kind: 'custom_mcp',
    name: name || own?.name || DEFAULT_SERVER_NAME,
    url: url ?? own?.url ?? '',
    authType: authType === 'oauth' ? 'oauth2' : authType === 'token' ? 'token' : 'none',
    createdAt: own?.createdAt ?? timeOf(createdAt),
  };
}

export const newCustomConnectorId = () => `custom:${createRandomId()}`;

export const DEFAULT_SERVER_NAME = 'Custom MCP server';

/**
 * Unreadable text parses to NaN, which would break the sorting by age.
 */
const timeOf = (text: string) => Date.parse(text) || Date.now();
