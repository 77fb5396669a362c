/*
 * Maps creating, listing and deleting memories to requests on one cloud path, and describes the
 * rows that come back. It keeps no state, and the options of a call go to the API client
 * unchanged.
 */
import { apiClient, type RequestOptions } from '../../foundation/api/apiClient';
import { withQuery } from '../../foundation/api/withQuery';

/** A memory as the cloud stores it. */
export interface CloudMemoryRow {
  id: string;
  user_id: string;
  conversation_id: string | null;
  category: string;
  scope: 'global' | 'conversation';
  content: string;
  source: 'auto' | 'manual';
  importance: number;
  created_at: string;
  updated_at: string;
  deleted_at: string | null;
}

/**
 * A new memory is sent without a scope, so conversation_id is the field that ties it to a
 * conversation.
 */
type NewCloudMemory = Pick<CloudMemoryRow, 'content' | 'category' | 'conversation_id' | 'source'>;

export const memoriesApi = {
  create(body: NewCloudMemory, options?: RequestOptions) {
    return apiClient.post<CloudMemoryRow>('/v1/memories', body, options);
  },

  list({ conversation_id, limit }: { conversation_id?: string; limit?: number } = {}, options?: RequestOptions) {
    return apiClient.get<{ memories: CloudMemoryRow[] }>(
      withQuery('/v1/memories', { conversation_id, limit }),
      options,
    );
  },

  delete(id: string, options?: RequestOptions) {
    return apiClient.delete<void>(`/v1/memories/${id}`, options);
  },
};
