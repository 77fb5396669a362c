/*
 * Sends the requests for saved web pages and their highlights under `/v1/library`. `pagePath` and
 * `highlightPath` escape the ids, and `withQuery` adds filters and revisions. The methods hand on
 * what `apiClient` returns.
 */
import { apiClient } from './apiClient';
import { type PageParams, withQuery } from './withQuery';

interface WebPageListParams extends PageParams {
  q?: string;
  host?: string;
  tag?: string;
  starred?: boolean;
}

export const webLibraryApi = {
  list({ q, host, tag, starred, limit, cursor }: WebPageListParams = {}) {
    // A filter of only spaces is trimmed to an empty string, which `withQuery` omits. `starred:
    // false` is sent, so it differs from leaving `starred` out, which doesn't filter by it. A
    // limit of 0 is sent too.
    const pairs = { q: q?.trim(), host: host?.trim(), tag: tag?.trim(), starred, limit, cursor };
    return apiClient.get(withQuery('/v1/library/web-pages', pairs));
  },

  get(id: string) {
    return apiClient.get(pagePath(id));
  },

  capture(body: object) {
    return apiClient.post('/v1/library/web-pages', body);
  },

  update(id: string, body: object) {
    return apiClient.patch(pagePath(id), body);
  },

  /** Replaces the stored content of a page. */
  recapture(id: string, body: object) {
    return apiClient.put(`${pagePath(id)}/content`, body);
  },

  remove(id: string, baseRevision: number) {
    // A revision of 0 is kept: the URL then ends in `?base_revision=0`.
    return apiClient.delete(withQuery(pagePath(id), { base_revision: baseRevision }));
  },

  listHighlights(id: string) {
    return apiClient.get(`${pagePath(id)}/highlights`);
  },

  createHighlight(id: string, body: object) {
    return apiClient.post(`${pagePath(id)}/highlights`, body);
  },

  updateHighlight(id: string, highlightId: string, body: object) {
    return apiClient.patch(highlightPath(id, highlightId), body);
  },

  removeHighlight(id: string, highlightId: string, baseRevision: number) {
    return apiClient.delete(withQuery(highlightPath(id, highlightId), { base_revision: baseRevision }));
  },

  sync(after: number, limit = 500) {
    return apiClient.get(`/v1/library/sync?after=${after}&limit=${limit}`);
  },
};

/**
 * Escapes the id, so `a/b` gives `/v1/library/web-pages/a%2Fb` and remains one segment.
 */
const pagePath = (id: string) => `/v1/library/web-pages/${encodeURIComponent(id)}`;

const highlightPath = (id: string, highlightId: string) =>
  `${pagePath(id)}/highlights/${encodeURIComponent(highlightId)}`;
