import { useLocale } from '../../i18n/localeStore';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { type KeptRecording, useKeptRecordingsStore } from './keptRecordingsStore';
import { RecordingTime } from './RecordingBar';

interface KeptRecordingBarProps {
  recording: KeptRecording;
  onTranscribe: () => void;
}

/** In place of the microphone, while something that was said waits to be transcribed. */
export function KeptRecordingBar({ recording, onTranscribe }: KeptRecordingBarProps) {
  const { t } = useLocale();
  return (
    <div className="qv-recording-bar">
      <RecordingTime ms={recording.durationMs} />
      <TooltipIconButton
        label={t('chat.input.voice.discard')}
        icon="close"
        iconSize={15}
        tooltipPlacement="above"
        className="qv-icon-button qv-icon-button--round"
        onClick={() => useKeptRecordingsStore.getState().drop(recording)}
      />
      <TooltipIconButton
        label={t('chat.input.voice.transcribe_again')}
        icon="regenerate"
        iconSize={15}
        tooltipPlacement="above"
        className="qv-icon-button qv-icon-button--round qv-recording-confirm"
        onClick={onTranscribe}
      />
    </div>
  );
}
