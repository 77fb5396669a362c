import type { CloudConnector, ConnectorConnection } from '../foundation/api/connectorsApi';
import type { ConnectorCategory } from './connectorCatalog';

/** How one app, or one tool server of the user's own, stands. */
export interface ConnectorInstance {
  connectorId: string;
  status: 'connecting' | 'connected' | 'error';
  /** In milliseconds. */
  connectedAt?: number;
  /** What stands below the name of a connected app. */
  accountLabel?: string;
  errorMessage?: string;
  /** Absent while only this device knows of it. */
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
  /** Null until the cloud has said whether it offers apps at all. */
  cloudEnabled: boolean | null;
  cloudCatalog: Record<string, CloudConnector>;
  cloudConnections: Record<string, ConnectorConnection>;
  /** The connector whose key or token is asked for. */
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
