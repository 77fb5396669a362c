/*
 * Sends the requests for documents, collections, annotations and AI threads under `/v1/reading/`,
 * with URLs that `path` builds from escaped parts. `createDocument` has to come before
 * `uploadPdf`, because its reply contains the URL for the bytes. `uploadPdf` is the exception
 * here: it bypasses `apiClient` and resolves to a boolean instead of an envelope. Methods that
 * remove a record or complete a document also send the revision that the caller's change is based
 * on.
 */
import { apiClient } from './apiClient';
import { fetchInTime } from './fetchInTime';

export const readingApi = {
  listDocuments() {
    return apiClient.get(path('documents'));
  },

  createDocument(body: object) {
    return apiClient.post(path('documents'), body);
  },

  /** Uploads the file to the URL that `createDocument` returned, without the account's token. */
  async uploadPdf(url: string, bytes: BufferSource | Blob): Promise<boolean> {
    // Calls `fetchInTime` directly, because a request through `apiClient` is meant for the API's
    // own base URL and account.
    const reply = await fetchInTime(url, {
      method: 'PUT',
      headers: { 'Content-Type': 'application/pdf' },
      body: bytes,
    });
    // A refused upload, such as one with status 403, resolves to false. A network failure rejects
    // instead, so callers have to handle both.
    return reply.ok;
  },

  completeDocument(id: string, baseRevision: number) {
    return apiClient.post(path('documents', id, 'complete'), { base_revision: baseRevision });
  },

  fileUrl(id: string) {
    return apiClient.get(path('documents', id, 'file-url'));
  },

  updateDocument(id: string, body: object) {
    return apiClient.patch(path('documents', id), body);
  },

  removeDocument(id: string, baseRevision: number) {
    // The revision is in the query because this call passes no body. `path` must not receive it,
    // since it would escape the `?`.
    return apiClient.delete(`${path('documents', id)}?base_revision=${baseRevision}`);
  },

  createCollection(body: object) {
    return apiClient.post(path('collections'), body);
  },

  updateCollection(id: string, body: object) {
    return apiClient.patch(path('collections', id), body);
  },

  removeCollection(id: string, baseRevision: number) {
    return apiClient.delete(`${path('collections', id)}?base_revision=${baseRevision}`);
  },

  addDocumentToCollection(documentId: string, collectionId: string) {
    // Both ids are in the path, so the body has nothing to add and stays an empty object.
    return apiClient.put(path('documents', documentId, 'collections', collectionId), {});
  },

  removeDocumentFromCollection(documentId: string, collectionId: string) {
    return apiClient.delete(path('documents', documentId, 'collections', collectionId));
  },

  createAnnotation(documentId: string, body: object) {
    return apiClient.post(path('documents', documentId, 'annotations'), body);
  },

  updateAnnotation(documentId: string, annotationId: string, body: object) {
    return apiClient.patch(path('documents', documentId, 'annotations', annotationId), body);
  },

  removeAnnotation(documentId: string, annotationId: string, baseRevision: number) {
    const annotation = path('documents', documentId, 'annotations', annotationId);
    return apiClient.delete(`${annotation}?base_revision=${baseRevision}`);
  },

  createThread(documentId: string, body: object) {
    return apiClient.post(path('documents', documentId, 'ai', 'threads'), body);
  },

  createMessage(documentId: string, threadId: string, body: object) {
    return apiClient.post(path('documents', documentId, 'ai', 'threads', threadId, 'messages'), body);
  },

  /** Resolves to the raw event stream, which the caller has to read. */
  completeThread(documentId: string, threadId: string, body: object, signal?: AbortSignal) {
    return apiClient.streamSSE(path('documents', documentId, 'ai', 'threads', threadId, 'complete'), body, signal);
  },

  // An `after` of 0 is sent like any other number: `sync(0)` requests
  // `/v1/reading/sync?after=0&limit=500`.
  sync(after: number, limit = 500) {
    return apiClient.get(`${path('sync')}?after=${after}&limit=${limit}`);
  },
};

/**
 * Escapes each part by itself, so a slash in an id can't add a path segment: `path('documents',
 * 'a/b', 'file-url')` gives `/v1/reading/documents/a%2Fb/file-url`. It may stand below
 * `readingApi` because the methods read it only when they are called.
 */
const path = (...parts: string[]) => `/v1/reading/${parts.map(encodeURIComponent).join('/')}`;
