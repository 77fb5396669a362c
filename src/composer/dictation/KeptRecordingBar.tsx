import { useLocale } from '../../i18n/localeStore';
import { TooltipIconButton } from '../../kit/TooltipIconButton';
import { useKeptRecordingStore } from './keptRecordingStore';
import { RecordingTime } from './RecordingBar';

/** In place of the microphone, while something that was said waits to be transcribed. */
export function KeptRecordingBar({ durationMs, onTranscribe }: { durationMs: number; onTranscribe: () => void }) {
  const { t } = useLocale();
  return (
    <div className="qv-recording-bar">
      <RecordingTime ms={durationMs} />
      <TooltipIconButton
        label={t('chat.input.voice.discard')}
        icon="close"
        iconSize={15}
        tooltipPlacement="above"
        className="qv-icon-button qv-icon-button--round"
        onClick={() => useKeptRecordingStore.setState({ kept: null })}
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
