import { apiClient } from './apiClient';

/** An outside app, or a tool server of the user's own, that the cloud may use for the account. */
export interface ConnectorConnection {
  id: string;
  /** Of the catalogue, or "custom". */
  connector_id: string;
  /** "connected", "expired", or anything else for a failure. */
  status: string;
  created_at: string;
  tool_count: number;
  error_message?: string;
  display_name: string;
  /** Of the user's own tool server. */
  server_url?: string;
  auth_type: string;
}

export interface CloudConnector {
  id: string;
  /** "token" for a pasted key or token; anything else is settled in the browser. */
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

  /** Either connects at once or names the page where the user agrees. */
  authorize(body: ConnectorAuthorization) {
    return apiClient.post<{ connection?: ConnectorConnection; authorization_url?: string } | null>(
      '/v1/connectors/authorize',
      body,
    );
  },

  disconnect(connectionId: string) {
    return apiClient.delete<void>(`/v1/connectors/${encodeURIComponent(connectionId)}`);
  },
};
