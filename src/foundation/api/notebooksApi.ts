/*
 * Manages notebooks, their sources and their links to conversations through `apiClient`. Uploading
 * a source is the exception: it sends a form through `postForm` and turns a thrown error into the
 * kind of reply that `createOnce` understands. The paths come from two helpers at the end, which
 * encode the ids. Unlinking a conversation addresses only its link, not the conversation itself.
 */
import { t } from '../../i18n/translate';
import { type ApiEnvelope, apiClient } from './apiClient';
import type { SentOnce } from './createOnce';
import { postForm } from './postForm';
import { type PageParams, type ServerPage, withQuery } from './withQuery';

export interface Notebook {
  id: string;
  title: string;
  description: string;
  system_prompt: string;
  source_count?: number;
  conversation_count?: number;
  created_at?: string;
  updated_at?: string;
}

export interface NotebookSource {
  id: string;
  file_name: string;
  mime_type?: string;
  file_size?: number;
  char_count?: number;
  url?: string;
  created_at?: string;
  /** Only set if the list was requested with `includeText`. */
  extracted_text?: string | null;
}

export interface NotebookConversationLink {
  conversation_id: string;
  title?: string;
  updated_at?: string;
}

export const notebooksApi = {
  /** Call this through `createOnce`, like `uploadSource`. */
  create(body: Partial<Notebook>, options?: SentOnce) {
    // `options` carries the `Idempotency-Key` header that `createOnce` passes to its callback.
    return apiClient.post<Notebook>('/v1/notebooks', body, options);
  },

  list({ limit, cursor }: PageParams = {}) {
    return apiClient.get<ServerPage<Notebook>>(withQuery('/v1/notebooks', { limit: limit || undefined, cursor }));
  },

  get(id: string) {
    return apiClient.get<Notebook>(notebookPath(id));
  },

  update(id: string, body: Partial<Notebook>) {
    return apiClient.patch<Notebook>(notebookPath(id), body);
  },

  remove(id: string) {
    return apiClient.delete<void>(notebookPath(id));
  },

  async uploadSource(
    notebookId: string,
    file: File,
    extractedText: string,
    options?: SentOnce,
  ): Promise<ApiEnvelope<NotebookSource>> {
    const form = new FormData();
    form.set('file', file);
    // An empty text is left out, so the server receives no such field instead of an empty one.
    if (extractedText) form.set('extracted_text', extractedText);
    // Browsers leave `type` empty if they don't recognize the file.
    if (file.type) form.set('mime_type', file.type);
    try {
      // The `await` matters: if the promise were returned directly, its rejection would bypass the
      // `catch`.
      return await postForm(`${notebookPath(notebookId)}/sources`, form, options);
    } catch {
      // `createOnce` looks for exactly this code. It then keeps the idempotency key for a later
      // attempt and, if the app was online, reports `RESPONSE_LOST`. An exception would skip that
      // handling.
      return { success: false, error: { code: 'NETWORK_ERROR', message: t('auth.email.error_network') } };
    }
  },

  listSources(notebookId: string, { includeText }: { includeText?: boolean } = {}) {
    // The flag is sent as 1 or not set at all; `false` is treated like a missing option.
    const path = withQuery(`${notebookPath(notebookId)}/sources`, { include_text: includeText ? 1 : undefined });
    return apiClient.get<ServerPage<NotebookSource>>(path);
  },

  removeSource(notebookId: string, sourceId: string) {
    // `notebookPath` encodes only the notebook's id, so the source's id is encoded here.
    return apiClient.delete<void>(`${notebookPath(notebookId)}/sources/${encodeURIComponent(sourceId)}`);
  },

  linkConversation(notebookId: string, conversationId: string) {
    // The path alone names the link, so there is no body. PUT is idempotent in HTTP, so repeating
    // the request is meant to have the same effect as sending it once.
    return apiClient.put<void>(conversationPath(notebookId, conversationId));
  },

  unlinkConversation(notebookId: string, conversationId: string) {
    return apiClient.delete<void>(conversationPath(notebookId, conversationId));
  },

  listConversations(notebookId: string, { limit, cursor }: PageParams = {}) {
    const path = withQuery(`${notebookPath(notebookId)}/conversations`, { limit: limit || undefined, cursor });
    return apiClient.get<ServerPage<NotebookConversationLink>>(path);
  },
};

/**
 * Encoding keeps an id within one segment of the path: `a/b` becomes `a%2Fb`. The constant may
 * stand below `notebooksApi` because the methods read it only when they are called.
 */
const notebookPath = (id: string) => `/v1/notebooks/${encodeURIComponent(id)}`;

/**
 * Shared by linking and unlinking, which must address the same link.
 */
const conversationPath = (notebookId: string, conversationId: string) =>
  `${notebookPath(notebookId)}/conversations/${encodeURIComponent(conversationId)}`;
