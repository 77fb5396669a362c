import type { Ref } from 'react';

interface FileInputProps {
  /** Its `click()` opens the system's dialog. */
  ref: Ref<HTMLInputElement>;
  multiple?: boolean;
  accept?: string;
  /** Gets at least one. */
  onChoose: (files: File[]) => void;
}

/** Lets the user choose files in the system's dialog. Of itself it shows nothing. */
export function FileInput({ onChoose, ...field }: FileInputProps) {
  return (
    <input
      {...field}
      type="file"
      hidden
      onChange={({ currentTarget }) => {
        const files = [...(currentTarget.files ?? [])];
        // Otherwise choosing the same file again would change nothing.
        currentTarget.value = '';
        if (files.length > 0) onChoose(files);
      }}
    />
  );
}
