import { useModelsStore } from '../../chat/models/modelsStore';
import { audioApi, TRANSCRIPTION_NOT_CONFIGURED } from './audioApi';
import { resolveTranscriptionConfig, transcribeAudio } from './transcribeAudio';

export type DictationResult =
  | { ok: true; text: string }
  | { ok: false; reason: 'failed'; message?: string }
  /** A retry would not help: neither the cloud nor a key of the user can transcribe. */
  | { ok: false; reason: 'no_backend' };

export function hasDictationBackend(): boolean {
  const { providerConfigs } = useModelsStore.getState();
  return audioApi.isCloudRouteAvailable() || resolveTranscriptionConfig(providerConfigs) !== null;
}

/** Transcribes a recording in the cloud, or else with the user's own provider. */
export async function transcribeDictation(recording: Blob, language?: string): Promise<DictationResult> {
  let isCloudAvailable = audioApi.isCloudRouteAvailable();
  let message: string | undefined;
  if (isCloudAvailable) {
    const reply = await audioApi.transcribe(recording, language);
    if (reply.success) return { ok: true, text: reply.data.text };
    if (reply.error.code === TRANSCRIPTION_NOT_CONFIGURED) isCloudAvailable = false;
    else message = reply.error.message;
  }

  const config = resolveTranscriptionConfig(useModelsStore.getState().providerConfigs, language);
  if (config) {
    try {
      return { ok: true, text: await transcribeAudio(recording, config) };
    } catch (error) {
      console.warn('[dictation] BYOK transcription failed:', error);
      message ??= error instanceof Error ? error.message : undefined;
    }
  }
  if (!isCloudAvailable && !config) return { ok: false, reason: 'no_backend' };
  return { ok: false, reason: 'failed', ...(message && { message }) };
}
