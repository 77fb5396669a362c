import { type DragEvent, useRef, useState } from 'react';

/** Spread `dropProps` on the element that takes the files. Where they are not welcome, nothing invites to drop them. */
export function useFileDrop(onDrop: (files: File[]) => void, { isWelcome }: { isWelcome: boolean }) {
  // Every child of the element that the pointer crosses sends an enter and a leave of its own.
  const depth = useRef(0);
  const [isDragOver, setIsDragOver] = useState(false);
  const enterDepth = (next: number) => {
    depth.current = Math.max(0, next);
    setIsDragOver(depth.current > 0);
  };
  const forFiles = (react: (event: DragEvent) => void) => (event: DragEvent) => {
    if (!event.dataTransfer.types.includes('Files')) return;
    event.preventDefault();
    react(event);
  };

  return {
    isDragOver: isDragOver && isWelcome,
    dropProps: {
      onDragEnter: forFiles(() => enterDepth(depth.current + 1)),
      onDragLeave: forFiles(() => enterDepth(depth.current - 1)),
      onDragOver: forFiles((event) => {
        event.dataTransfer.dropEffect = 'copy';
      }),
      onDrop: forFiles((event) => {
        enterDepth(0);
        onDrop([...event.dataTransfer.files]);
      }),
    },
  };
}
