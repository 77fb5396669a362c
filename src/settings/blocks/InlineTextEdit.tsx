import { type FocusEvent, useLayoutEffect, useRef, useState } from 'react';
import { useSaveOnLeave } from '../../kit/useSaveOnLeave';

interface InlineTextEditProps {
  ariaLabel: string;
  value: string;
  placeholder: string;
  /** Resolves to whether the text was saved. If not, the field returns to `value`. */
  onCommit: (text: string) => Promise<boolean>;
  allowEmpty?: boolean;
  maxLength?: number;
}

/** A text field that is saved when the user leaves it or presses Enter. */
export function InlineTextEdit({
  ariaLabel,
  value,
  placeholder,
  onCommit,
  allowEmpty = false,
  maxLength = 120,
}: InlineTextEditProps) {
  const [isSaving, setIsSaving] = useState(false);
  const input = useRef<HTMLInputElement>(null);
  /** What the user has typed since entering the field. */
  const typed = useRef<string | null>(null);
  useLayoutEffect(() => {
    if (input.current && typed.current === null) input.current.value = value;
  }, [value]);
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
      ref={input}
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
        // An input method uses these keys to finish a word.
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
