import { apiClient } from './apiClient';
import type { SentOnce } from './createOnce';

/** An external app, or the user's own tool server, that the cloud may use for the account. */
export interface ConnectorConnection {
  id: string;
  /** The id in the catalogue, or "custom". */
  connector_id: string;
  /** "connected", "expired", or anything else for a failure. */
  status: string;
  created_at: string;
  tool_count: number;
  error_message?: string;
  display_name: string;
  /** Only set for the user's own tool server. */
  server_url?: string;
  auth_type: string;
}

export interface CloudConnector {
  id: string;
  /** "token" if the user pastes a key or token. All other types are authorized in the browser. */
  auth_type: string;
}

export type ConnectorAuthorization = { token?: string } & (
  | { connector_id: string }
  | { server_url: string; display_name: string }
);

export const connectorsApi = {
  list() {
    return apiClient.get<{ items?: ConnectorConnection[] }>('/v1/connectors');
  },

  catalog() {
    return apiClient.get<{ items?: CloudConnector[] }>('/v1/connectors/catalog');
  },

  /** Either connects at once, or returns the URL of the page where the user agrees. */
  authorize(body: ConnectorAuthorization, options?: SentOnce) {
    return apiClient.post<{ connection?: ConnectorConnection; authorization_url?: string } | null>(
      '/v1/connectors/authorize',
      body,
      options,
    );
  },

  disconnect(connectionId: string) {
    return apiClient.delete<void>(connectionPath(connectionId));
  },

  listTools(connectionId: string) {
    return apiClient.get(`${connectionPath(connectionId)}/tools`);
  },

  callTool(connectionId: string, name: string, args: Record<string, unknown>) {
    return apiClient.post(`${connectionPath(connectionId)}/tools/call`, { name, arguments: args });
  },
};

const connectionPath = (connectionId: string) => `/v1/connectors/${encodeURIComponent(connectionId)}`;
