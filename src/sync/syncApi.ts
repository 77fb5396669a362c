import { apiClient } from '../foundation/api/apiClient';
import type { PushErrors } from './evaluatePushAccounting';

export interface SyncChange {
  table: string;
  operation: string;
  data: unknown;
}

export interface SyncPushResult {
  applied: number;
  errors?: PushErrors;
}

/** One entry of the account's change log in the cloud. */
export interface PulledChange {
  table_name: string;
  /** For a setting, its key. */
  row_id: string;
  operation: 'INSERT' | 'UPDATE' | 'DELETE';
  version: number;
  /** The row as it is now; null for a deletion. */
  data: unknown;
}

export interface SyncPullPage {
  items: PulledChange[];
  has_more: boolean;
  /** The log no longer reaches back to the cursor that was sent. */
  resync_required: boolean;
}

export const syncApi = {
  push(changes: SyncChange[]) {
    return apiClient.post<SyncPushResult>('/v1/sync/push', { changes });
  },

  pull(since = 0, limit = 100) {
    return apiClient.get<SyncPullPage>(`/v1/sync/pull?since=${since}&limit=${limit}`);
  },

  /** The version of the newest change. */
  status() {
    return apiClient.get<number>('/v1/sync/status');
  },
};
