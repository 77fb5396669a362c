import type { Ref } from 'react';

interface FileInputProps {
  /** Call its `click()` to open the system's file dialog. */
  ref: Ref<HTMLInputElement>;
  multiple?: boolean;
  accept?: string;
  /** Called with at least one file. */
  onChoose: (files: File[]) => void;
}

/** Lets the user choose files in the system's dialog. Renders nothing visible. */
export function FileInput({ onChoose, ...field }: FileInputProps) {
  return (
    <input
      {...field}
      type="file"
      hidden
      onChange={({ currentTarget }) => {
        const files = [...(currentTarget.files ?? [])];
        // Otherwise choosing the same file again would not fire a change event.
        currentTarget.value = '';
        if (files.length > 0) onChoose(files);
      }}
    />
  );
}
