import type { CloudConnector, ConnectorConnection } from '../foundation/api/connectorsApi';
import type { ConnectorCategory } from './connectorCatalog';

/** The connection to one app, or to one of the user's own tool servers. */
export interface ConnectorInstance {
  connectorId: string;
  status: 'connecting' | 'connected' | 'error';
  /** Unix time in milliseconds. */
  connectedAt?: number;
  /** Shown below the name of a connected app. */
  accountLabel?: string;
  errorMessage?: string;
  /** Absent until the cloud has stored the connection. */
  cloudConnectionId?: string;
}

export interface CustomConnector {
  /** Begins with "custom:". */
  id: string;
  kind: 'custom_mcp';
  name: string;
  url: string;
  authType: 'oauth2' | 'api_key' | 'token' | 'none';
  createdAt: number;
}

export interface ConnectorsState {
  /** By catalogue id or custom id. */
  instances: Record<string, ConnectorInstance>;
  /** Newest first. */
  customConnectors: CustomConnector[];
  /** Whether the cloud offers connectors at all. Null while that is unknown. */
  cloudEnabled: boolean | null;
  cloudCatalog: Record<string, CloudConnector>;
  cloudConnections: Record<string, ConnectorConnection>;
  /** The connector whose key or token the dialog asks for. */
  tokenPromptId: string | null;
  filter: 'discover' | 'all' | 'connected' | 'available';
  category: ConnectorCategory | 'all';
  searchQuery: string;
  selectedConnectorId: string | null;
  addModalOpen: boolean;
}

export interface NewCustomConnector {
  name: string;
  url: string;
  authType: CustomConnector['authType'];
  secret: string;
}

export interface ConnectorsActions {
  hydrateCloud(): Promise<void>;
  connect(id: string): void;
  connectWithToken(id: string, token: string): Promise<void>;
  closeTokenPrompt(): void;
  disconnect(id: string): Promise<void>;
  addCustomConnector(connector: NewCustomConnector): string | null;
  removeCustomConnector(id: string): Promise<void>;
  setFilter(filter: ConnectorsState['filter']): void;
  setCategory(category: ConnectorsState['category']): void;
  setSearchQuery(text: string): void;
  selectConnector(id: string | null): void;
  openAddModal(): void;
  closeAddModal(): void;
}
