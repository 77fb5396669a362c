/*
 * Uploads attachments, requests presigned URLs and deletes uploads. `upload` sends its form
 * through `postFile` and converts whatever is thrown on the way into a failed envelope, keeping an
 * account change apart from other failures.
 */
import { type AccountIdentity, ApiAccountIdentityChangedError, type ApiEnvelope, apiClient } from './apiClient';
import { postFile, uploadFailure } from './postForm';

interface UploadedFile {
  attachment_id: string;
  file_name: string;
  mime_type: string;
  url: string;
  file_size: number;
  thumbnail_url: string | null;
}

export const uploadsApi = {
  async upload(
    file: File,
    context = 'chat',
    options: { expectedAccountIdentity?: AccountIdentity; signal?: AbortSignal } = {},
  ): Promise<ApiEnvelope<UploadedFile>> {
    const { expectedAccountIdentity, signal } = options;
    const form = new FormData();
    form.set('file', file);
    form.set('context', context);
    try {
      // Checked before anything is sent, because the account may have changed since the caller
      // captured it. It is inside the `try` so that a mismatch also becomes an envelope.
      if (expectedAccountIdentity) apiClient.assertAccountIdentity(expectedAccountIdentity);
      return await postFile('/v1/uploads', form, signal);
    } catch (error) {
      // An account change keeps its own code, so callers can tell it from `UPLOAD_FAILED`.
      if (!(error instanceof ApiAccountIdentityChangedError)) return uploadFailure(error);
      const message = 'Upload canceled because the authenticated account changed.';
      return { success: false, error: { code: error.code, message } };
    }
  },

  getPresignedUrl(fileName: string, mimeType: string, context = 'chat') {
    return apiClient.post('/v1/uploads/presign', { file_name: fileName, mime_type: mimeType, context });
  },

  delete(id: string) {
    return apiClient.delete<void>(`/v1/uploads/${id}`);
  },
};
