/*
 * Reads the sync version at the start of a session and sends settings to the cloud.
 */
import { apiClient } from '../foundation/api/apiClient';

export const sessionApi = {
  bootstrap() {
    return apiClient.get<{ syncVersion: number }>('/v1/session/bootstrap');
  },

  updateSettings(settings: Record<string, unknown>) {
    return apiClient.put('/v1/session/settings', { settings });
  },
};
