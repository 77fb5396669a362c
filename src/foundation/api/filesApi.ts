import { apiClient } from './apiClient';
import { type PageParams, type ServerPage, withQuery } from './withQuery';

/** A file in the account's library, which contains uploads and files generated in chats. */
export interface LibraryFile {
  id: string;
  /** Identifies the file when it is deleted or downloaded. */
  s3_key: string;
  file_name: string;
  mime_type: string;
  file_size: number;
  url: string;
  thumbnail_url: string | null;
  kind: string;
  origin: 'uploaded' | 'generated';
  created_at: string;
}

export interface LibraryStorage {
  used_bytes: number;
  quota_bytes: number;
  file_count: number;
}

interface LibraryListParams extends PageParams {
  /** "all" counts as no filter. */
  kind?: string;
  origin?: string;
  q?: string;
}

export const filesApi = {
  list({ kind, origin, q, limit, cursor }: LibraryListParams = {}) {
    const filter = (value?: string) => (value === 'all' ? undefined : value);
    const query = { kind: filter(kind), origin: filter(origin), q: q?.trim(), limit, cursor };
    return apiClient.get<ServerPage<LibraryFile>>(withQuery('/v1/uploads/library', query));
  },
  storage() {
    return apiClient.get<LibraryStorage>('/v1/uploads/storage');
  },

  /** The key isn't encoded, because the server creates it for use in a path. */
  downloadUrl(s3Key: string) {
    return apiClient.get<{ url: string }>(`/v1/uploads/download/${s3Key}`);
  },
};
