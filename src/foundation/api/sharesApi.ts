/*
 * Creates, lists, reads, changes and deletes shared links through `apiClient`. `create` passes the
 * options it gets from `createOnce` on to the request; the other methods take none.
 */
import { apiClient } from './apiClient';
import type { SentOnce } from './createOnce';
import { type PageParams, type ServerPage, withQuery } from './withQuery';

export interface SharedLink {
  id: string;
  url: string;
  /** May be empty. */
  title: string;
  created_at: string;
}

interface NewSharedLink {
  conversation_id: string;
  indexable: boolean;
  anonymous: boolean;
  /** If this is empty or missing, the whole conversation is shared. */
  message_ids?: string[];
}

export const sharesApi = {
  /** Call this through `createOnce`. */
  create(body: NewSharedLink, options?: SentOnce) {
    return apiClient.post<SharedLink>('/v1/shares', body, options);
  },

  list({ limit, cursor }: PageParams = {}) {
    // `withQuery` would keep a limit of 0, so it is turned into undefined first: `list({ limit: 0
    // })` requests plain `/v1/shares`.
    return apiClient.get<ServerPage<SharedLink>>(withQuery('/v1/shares', { limit: limit || undefined, cursor }));
  },

  get(id: string) {
    return apiClient.get<SharedLink>(`/v1/shares/${id}`);
  },

  // Takes a partial body, so callers can send just the fields that change.
  update(id: string, body: Partial<NewSharedLink>) {
    return apiClient.patch<SharedLink>(`/v1/shares/${id}`, body);
  },

  delete(id: string) {
    return apiClient.delete<void>(`/v1/shares/${id}`);
  },
};
