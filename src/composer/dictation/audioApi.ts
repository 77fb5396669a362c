import { type ApiEnvelope, apiClient } from '../../foundation/api/apiClient';
import { postForm } from '../../foundation/api/postForm';
import { t } from '../../i18n/translate';

/** The error code of a cloud that offers no transcription. */
export const TRANSCRIPTION_NOT_CONFIGURED = 'TRANSCRIPTION_NOT_CONFIGURED';
export const RECORDING_FILE_NAME = 'dictation.wav';

export const audioApi = {
  isCloudRouteAvailable: () => apiClient.hasToken,

  async transcribe(recording: Blob, language?: string): Promise<ApiEnvelope<{ text: string }>> {
    const form = new FormData();
    if (language) form.set('language', language);
    form.set('file', recording, RECORDING_FILE_NAME);
    const send = () => postForm<{ text: string }>('/v1/audio/transcriptions', form);
    try {
      const reply = await send();
      const isTokenRefused = !reply.success && reply.error.code.startsWith('AUTH_');
      // Tries again with a new token, because a recording can't be picked again like a file.
      return isTokenRefused && (await apiClient.attemptTokenRefresh()) ? await send() : reply;
    } catch (error) {
      console.error('[audio-api] transcription failed:', error);
      return { success: false, error: { code: 'NETWORK_ERROR', message: t('auth.email.error_network') } };
    }
  },
};
