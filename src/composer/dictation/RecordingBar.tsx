import { useLocale } from '../../i18n/localeStore';
import { useEscapeKey } from '../../kit/useEscapeKey';
import { RecordingButtons } from './RecordingButtons';
import './RecordingBar.css';

export const SHOWN_LEVELS = 14;

interface RecordingBarProps {
  elapsedMs: number;
  /** The latest loudness values, from 0 to 1. */
  levels: readonly number[];
  onCancel: () => void;
  onEscape: () => void;
  onConfirm: () => void;
}

export function RecordingBar({ elapsedMs, levels, onCancel, onEscape, onConfirm }: RecordingBarProps) {
  const { t } = useLocale();
  useEscapeKey(onEscape);
  return (
    <div className="qv-recording-bar">
      <span className="qv-recording-dot" />
      <RecordingTime ms={elapsedMs} />
      <LevelBars levels={levels} />
      <RecordingButtons
        discard={{ label: t('chat.input.voice.cancel'), onClick: onCancel }}
        transcribe={{ label: t('chat.input.voice.stop_tooltip'), icon: 'check', onClick: onConfirm }}
      />
    </div>
  );
}

export function RecordingTime({ ms }: { ms: number }) {
  const seconds = Math.floor(ms / 1000);
  return <time>{`${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`}</time>;
}

function LevelBars({ levels }: { levels: readonly number[] }) {
  const shown = [...Array<number>(SHOWN_LEVELS).fill(0), ...levels].slice(-SHOWN_LEVELS);
  return (
    <span className="qv-recording-levels" aria-hidden>
      {shown.map((level, index) => (
        <i
          // biome-ignore lint/suspicious/noArrayIndexKey: bars have no other identity
          key={index}
          style={{
            height: Math.max(3, Math.min(16, 3 + 90 * level)),
            opacity: 0.25 + Math.min(0.75, 4 * level),
          }}
        />
      ))}
    </span>
  );
}
