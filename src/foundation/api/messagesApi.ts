/*
 * Sends the requests for reading, writing and searching messages through `apiClient`, and returns
 * its promises unchanged. Listing and creating go through the path of a conversation, whereas
 * changing and deleting need only the id of the message. Rows keep the field names of the cloud,
 * and nothing here parses the fields that may arrive as JSON text, so that is left to the callers.
 */
import type { GeneratedAttachmentRow } from '../attachments/generatedAttachment';
import type { ContentBlock } from '../records/contentBlock';
import type { MessageRole, MessageStatus } from '../records/message';
import { apiClient, type RequestOptions } from './apiClient';
import { type PageParams, type ServerPage, withQuery } from './withQuery';

export interface ServerAttachmentRow extends GeneratedAttachmentRow {
  /** "generated" for images created by a model. */
  origin?: string | null;
}

/** A message as the cloud stores it. */
export interface ServerMessageRow {
  id: string;
  conversation_id: string;
  user_id?: string;
  role: MessageRole;
  content: string;
  /** May also arrive as JSON text, like `meta`. */
  content_blocks?: ContentBlock[] | string | null;
  model: string | null;
  status: MessageStatus;
  usage_input_tokens: number | null;
  usage_output_tokens: number | null;
  /** `client` contains data that only the apps use, `reasoning` the thinking of the model. */
  meta?: Record<string, unknown> | string | null;
  attachments?: ServerAttachmentRow[];
  created_at: string;
  updated_at?: string;
  /**
   * May be missing as well as null, so a comparison with null alone would take a row without this
   * field for a deleted one.
   */
  deleted_at?: string | null;
}

interface MessageListParams extends PageParams {
  direction?: 'asc' | 'desc';
}

export const messagesApi = {
  // A `limit` of 0 counts as not given, and `direction` is sent under the name `dir`.
  list(conversationId: string, { limit, cursor, direction }: MessageListParams = {}) {
    return apiClient.get<ServerPage<ServerMessageRow>>(
      withQuery(`/v1/conversations/${conversationId}/messages`, { limit: limit || undefined, cursor, dir: direction }),
    );
  },

  create(conversationId: string, body: Partial<ServerMessageRow>, options?: RequestOptions) {
    return apiClient.post<ServerMessageRow>(`/v1/conversations/${conversationId}/messages`, body, options);
  },

  // The array is wrapped in an object under `messages`. Unlike `create`, this accepts no request
  // options and leaves the type of the reply open.
  bulkCreate(conversationId: string, messages: Partial<ServerMessageRow>[]) {
    return apiClient.post(`/v1/conversations/${conversationId}/messages/bulk`, { messages });
  },

  // The body is partial, so a caller can send just the fields that change.
  update(messageId: string, body: Partial<ServerMessageRow>) {
    return apiClient.patch<ServerMessageRow>(`/v1/messages/${messageId}`, body);
  },

  delete(messageId: string) {
    return apiClient.delete<void>(`/v1/messages/${messageId}`);
  },

  search(q: string, limit?: number) {
    // Escapes the text, so that `a&b` with a limit of 20 becomes `q=a%26b&limit=20`. Without a
    // limit, or with 0, only `q` is sent.
    const query = new URLSearchParams({ q });
    if (limit) query.set('limit', String(limit));
    return apiClient.get(`/v1/messages/search?${query}`);
  },
};
