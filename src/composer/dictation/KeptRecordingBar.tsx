import { useLocale } from '../../i18n/localeStore';
import { type KeptRecording, useKeptRecordingsStore } from './keptRecordingsStore';
import { RecordingTime } from './RecordingBar';
import { RecordingButtons } from './RecordingButtons';

interface KeptRecordingBarProps {
  recording: KeptRecording;
  onTranscribe: () => void;
}

/** Replaces the microphone button while a recording is waiting to be transcribed. */
export function KeptRecordingBar({ recording, onTranscribe }: KeptRecordingBarProps) {
  const { t } = useLocale();
  return (
    <div className="qv-recording-bar">
      <RecordingTime ms={recording.durationMs} />
      <RecordingButtons
        discard={{
          label: t('chat.input.voice.discard'),
          onClick: () => useKeptRecordingsStore.getState().drop(recording),
        }}
        transcribe={{ label: t('chat.input.voice.transcribe_again'), icon: 'regenerate', onClick: onTranscribe }}
      />
    </div>
  );
}
