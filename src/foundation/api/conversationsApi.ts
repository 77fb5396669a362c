import type { Conversation } from '../records/conversation';
import { apiClient, type RequestOptions } from './apiClient';
import { type PageParams, type ServerPage, withQuery } from './withQuery';

/** A conversation as the cloud stores it. */
export interface ServerConversationRow {
  id: string;
  user_id?: string;
  kind: Conversation['kind'];
  /** The ISO time of the last change of each synced field. May also arrive as JSON text. */
  field_versions: Record<string, string> | string | null;
  created_at: string;
  updated_at: string;
  title: string;
  system_prompt: string | null;
  project_id: string | null;
  pinned_at: string | null;
  starred: boolean;
  archived: boolean;
  deleted_at?: string | null;
  // The server computes the remaining fields itself, and omits them until the first message has arrived.
  model?: string | null;
  message_count?: number;
  total_input_tokens?: number;
  total_output_tokens?: number;
  models?: string[];
  last_message_at?: string | null;
}

interface NewServerConversation {
  id: string;
  title: string;
  kind: Conversation['kind'];
  project_id: string | null;
  default_model_id: string;
  system_prompt: string | null;
  field_versions?: Record<string, string>;
}

export interface ConversationListParams extends PageParams {
  filter?: string;
  projectId?: string;
  q?: string;
}

export const conversationsApi = {
  list({ filter, projectId, limit, cursor, q }: ConversationListParams = {}) {
    return apiClient.get<ServerPage<ServerConversationRow>>(
      withQuery('/v1/conversations', { filter, project_id: projectId, limit: limit || undefined, cursor, q }),
    );
  },

  get(id: string, options?: RequestOptions) {
    return apiClient.get<ServerConversationRow>(`/v1/conversations/${id}`, options);
  },

  /** Returns the existing conversation if there is already one with this id. */
  create(body: NewServerConversation, options?: RequestOptions) {
    return apiClient.post<ServerConversationRow>('/v1/conversations', body, options);
  },

  update(id: string, body: Partial<ServerConversationRow>, options?: RequestOptions) {
    return apiClient.patch<ServerConversationRow>(`/v1/conversations/${id}`, body, options);
  },

  /** Soft delete: `restore` can undo it, but not `hardDelete`. */
  delete(id: string, options?: RequestOptions) {
    return apiClient.delete<void>(`/v1/conversations/${id}`, options);
  },

  restore(id: string) {
    return apiClient.post<ServerConversationRow>(`/v1/conversations/${id}/restore`);
  },

  hardDelete(id: string) {
    return apiClient.delete<void>(`/v1/conversations/${id}/permanent`);
  },
};
