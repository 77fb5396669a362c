import { create } from 'zustand';

export interface KeptRecording {
  file: Blob;
  durationMs: number;
}

/** What was said and couldn't be transcribed yet. It waits until it is heard or thrown away, whatever is sent meanwhile. */
export const useKeptRecordingStore = create<{ kept: KeptRecording | null }>()(() => ({ kept: null }));
