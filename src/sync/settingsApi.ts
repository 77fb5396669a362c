import { apiClient } from '../foundation/api/apiClient';

export const settingsApi = {
  /** All synced settings of the account, decoded. */
  getAll() {
    return apiClient.get<{ settings: Record<string, unknown> }>('/v1/settings');
  },
};
