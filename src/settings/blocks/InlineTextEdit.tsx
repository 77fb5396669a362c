import { type FocusEvent, useState } from 'react';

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

  async function commit({ currentTarget: field }: FocusEvent<HTMLInputElement>) {
    const text = field.value.trim();
    let isSaved = false;
    if (text !== value.trim() && (text || allowEmpty)) {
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
