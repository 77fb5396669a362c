/*
 * Shows a count against its maximum and marks itself once the maximum is reached.
 */
import './CharacterCounter.css';

interface CharacterCounterProps {
  count: number;
  max: number;
}

export function CharacterCounter({ count, max }: CharacterCounterProps) {
  return (
    <span className="settings-character-counter" data-full={count >= max || undefined}>
      {count} / {max}
    </span>
  );
}
