import { create } from 'zustand';

export interface KeptRecording {
  file: Blob;
  durationMs: number;
}

interface KeptRecordingsState {
  /** Recordings that aren't transcribed yet, the oldest first. Sending a message doesn't remove them. */
  recordings: readonly KeptRecording[];
  keep(recording: KeptRecording): void;
  drop(recording: KeptRecording): void;
}

export const useKeptRecordingsStore = create<KeptRecordingsState>()((set) => ({
  recordings: [],
  keep: (recording) => set(({ recordings }) => ({ recordings: [...recordings, recording] })),
  drop: (recording) => set(({ recordings }) => ({ recordings: recordings.filter((it) => it !== recording) })),
}));
