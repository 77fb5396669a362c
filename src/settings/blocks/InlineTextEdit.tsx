import { type FocusEvent, useRef, useState } from 'react';
import { useSaveOnLeave } from '../../kit/useSaveOnLeave';

interface InlineTextEditProps {
  ariaLabel: string;
  value: string;
  placeholder: string;
  /** Answers whether the text was saved; if not, the field goes back to `value`. */
  onCommit: (text: string) => Promise<boolean>;
  allowEmpty?: boolean;
  maxLength?: number;
}

/** A text that is saved when the user leaves the field or presses Enter. */
export function InlineTextEdit({
  ariaLabel,
  value,
  placeholder,
  onCommit,
  allowEmpty = false,
  maxLength = 120,
}: InlineTextEditProps) {
  const [isSaving, setIsSaving] = useState(false);
  /** Since the field was entered. */
  const typed = useRef<string | null>(null);
  const isNew = (text: string) => text !== value.trim() && (text !== '' || allowEmpty);
  useSaveOnLeave(() => {
    const text = typed.current?.trim();
    if (text !== undefined && isNew(text)) void onCommit(text);
  });

  async function commit({ currentTarget: field }: FocusEvent<HTMLInputElement>) {
    typed.current = null;
    const text = field.value.trim();
    let isSaved = false;
    if (isNew(text)) {
      setIsSaving(true);
      isSaved = await onCommit(text);
      setIsSaving(false);
    }
    if (!isSaved) field.value = value;
  }

  return (
    <input
      // A new value from outside begins a new field.
      key={value}
      type="text"
      aria-label={ariaLabel}
      className="qv-field settings-inline-text"
      defaultValue={value}
      placeholder={placeholder}
      maxLength={maxLength}
      spellCheck={false}
      disabled={isSaving}
      onInput={({ currentTarget }) => {
        typed.current = currentTarget.value;
      }}
      onBlur={commit}
      onKeyDown={(event) => {
        // An input method ends its word with these keys.
        if (event.nativeEvent.isComposing) return;
        const field = event.currentTarget;
        if (event.key === 'Escape') {
          event.preventDefault();
          field.value = value;
        }
        if (event.key === 'Escape' || event.key === 'Enter') field.blur();
      }}
    />
  );
}
