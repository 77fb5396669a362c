/*
 * Creates, lists and reads work runs, and reads and appends their events. Each method passes the
 * caller's `RequestOptions` to `apiClient` unchanged, and `runPath` escapes the id of the run.
 */
import { apiClient, type RequestOptions } from './apiClient';
import { type PageParams, withQuery } from './withQuery';

/**
 * Frozen, so a method can't be replaced on this object, not even by a test's spy.
 */
export const workRunsApi = Object.freeze({
  create(body: object, options?: RequestOptions) {
    return apiClient.post('/v1/work/runs', body, options);
  },

  list({ conversationId, limit, cursor }: PageParams & { conversationId?: string } = {}, options?: RequestOptions) {
    const pairs = { conversation_id: conversationId, limit: limit || undefined, cursor };
    return apiClient.get(withQuery('/v1/work/runs', pairs), options);
  },

  get(id: string, options?: RequestOptions) {
    return apiClient.get(runPath(id), options);
  },

  /** With an `afterSeq` of 0, the list begins with the first event. */
  listEvents(id: string, { afterSeq, limit }: { afterSeq?: number; limit?: number } = {}, options?: RequestOptions) {
    // Only the limit treats 0 as missing. Using `||` for `afterSeq` as well would lose the
    // position 0.
    const pairs = { after_seq: afterSeq, limit: limit || undefined };
    return apiClient.get(withQuery(`${runPath(id)}/events`, pairs), options);
  },

  appendEvents(id: string, body: object, options?: RequestOptions) {
    return apiClient.post(`${runPath(id)}/events:append`, body, options);
  },

  // As in `listEvents`, a `since` of 0 is sent and a limit of 0 is not.
  sync({ since, limit }: { since?: number; limit?: number } = {}, options?: RequestOptions) {
    return apiClient.get(withQuery('/v1/work/sync', { since, limit: limit || undefined }), options);
  },
});

const runPath = (id: string) => `/v1/work/runs/${encodeURIComponent(id)}`;
