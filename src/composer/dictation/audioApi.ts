import { postForm } from '../../foundation/api/postForm';
import { type ApiEnvelope, apiClient } from '../../foundation/apiClient';

/** The code with which the cloud says that it offers no transcription. */
export const TRANSCRIPTION_NOT_CONFIGURED = 'TRANSCRIPTION_NOT_CONFIGURED';
export const RECORDING_FILE_NAME = 'dictation.wav';

export const audioApi = {
  isCloudRouteAvailable: () => apiClient.hasToken,

  async transcribe(recording: Blob, language?: string): Promise<ApiEnvelope<{ text: string }>> {
    const form = new FormData();
    if (language) form.set('language', language);
    form.set('file', recording, RECORDING_FILE_NAME);
    try {
      return await postForm('/v1/audio/transcriptions', form);
    } catch (error) {
      console.error('[audio-api] transcription failed:', error);
      const message = 'Unable to reach the server. Please check your internet connection.';
      return { success: false, error: { code: 'NETWORK_ERROR', message } };
    }
  },
};
