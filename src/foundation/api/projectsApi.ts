/*
 * Builds the requests for projects and their files under `/v1/projects`. Most methods only choose
 * a verb and a path and hand on the envelope that `apiClient` resolves to. `uploadFile` takes
 * another way: it sends a multipart form through `postFile`, which tries a second time if the
 * first response is lost, and it turns a rejection into a failed envelope, so callers check
 * `success` in both cases.
 */
import { type ApiEnvelope, apiClient } from './apiClient';
import { postFile, uploadFailure } from './postForm';
import { withQuery } from './withQuery';

/** A project as the cloud stores it. */
export interface ServerProjectRow {
  id: string;
  user_id?: string;
  name: string;
  description: string;
  instructions: string | null;
  created_at: string;
  updated_at: string;
  deleted_at: string | null;
}

export interface ServerProjectFileRow {
  id: string;
  project_id: string;
  file_name: string;
  file_size: number;
  mime_type: string;
  url: string;
  extracted_text?: string | null;
  char_count?: number | null;
  created_at: string;
}

interface ServerFileContext {
  id: string;
  extracted_text: string;
  truncated: boolean;
}

export const projectsApi = {
  // Without a filter there is no query at all, because `withQuery` drops undefined: `list()`
  // requests `/v1/projects`, and `list({ filter: 'deleted' })` requests
  // `/v1/projects?filter=deleted`.
  list({ filter }: { filter?: 'all' | 'deleted' } = {}) {
    return apiClient.get<{ projects: ServerProjectRow[] }>(withQuery('/v1/projects', { filter }));
  },

  get(id: string) {
    return apiClient.get<ServerProjectRow>(`/v1/projects/${id}`);
  },

  create(body: Partial<ServerProjectRow>) {
    return apiClient.post<ServerProjectRow>('/v1/projects', body);
  },

  update(id: string, body: Partial<ServerProjectRow>) {
    return apiClient.patch<ServerProjectRow>(`/v1/projects/${id}`, body);
  },

  delete(id: string) {
    return apiClient.delete<void>(`/v1/projects/${id}`);
  },

  listFiles(id: string) {
    return apiClient.get<{ files: ServerProjectFileRow[] }>(`/v1/projects/${id}/files`);
  },

  /** Returns the texts of the files, as they are added to a prompt. */
  listFileContext(id: string) {
    return apiClient.get<{ files: ServerFileContext[] }>(`/v1/projects/${id}/files/context`);
  },

  async uploadFile(projectId: string, file: File, extractedText: string): Promise<ApiEnvelope<ServerProjectFileRow>> {
    const form = new FormData();
    form.set('file', file);
    // Set even if the text is empty, so the field is part of every upload.
    form.set('extracted_text', extractedText);
    // `File.type` is an empty string if the type is unknown. The field is then left out.
    if (file.type) form.set('mime_type', file.type);
    try {
      // Without `await`, a rejection would pass by the `catch` below and reach the caller.
      return await postFile(`/v1/projects/${projectId}/files`, form);
    } catch (error) {
      return uploadFailure(error);
    }
  },

  deleteFile(projectId: string, fileId: string) {
    return apiClient.delete<void>(`/v1/projects/${projectId}/files/${fileId}`);
  },
};
