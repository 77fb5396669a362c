interface DropTarget {
  onDrop(files: File[]): void;
  onDragOverChange?(isDragOver: boolean): void;
}

/** Accepts dropped files anywhere in the area, except in a smaller one that accepts them itself. Returns the clean-up. */
export function acceptFileDrops(area: HTMLElement, { onDrop, onDragOverChange }: DropTarget): () => void {
  // Each child element also fires enter and leave events, so these are counted.
  let depth = 0;
  const enterDepth = (next: number) => {
    depth = Math.max(0, next);
    onDragOverChange?.(depth > 0);
  };
  const react = (event: DragEvent) => {
    const { type, dataTransfer } = event;
    if (!dataTransfer?.types.includes('Files')) return;
    event.preventDefault();
    event.stopPropagation();
    if (type === 'dragenter') enterDepth(depth + 1);
    else if (type === 'dragleave') enterDepth(depth - 1);
    else if (type === 'dragover') dataTransfer.dropEffect = 'copy';
    else {
      enterDepth(0);
      onDrop([...dataTransfer.files]);
    }
  };
  const events = ['dragenter', 'dragleave', 'dragover', 'drop'] as const;
  for (const name of events) area.addEventListener(name, react);
  return () => {
    for (const name of events) area.removeEventListener(name, react);
  };
}
