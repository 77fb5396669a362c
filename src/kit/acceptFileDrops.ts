interface DropTarget {
  onDrop(files: File[]): void;
  onDragOverChange?(isDragOver: boolean): void;
}

const areas = new WeakSet<Element>();

/**
 * Accepts dropped files anywhere in the area, except in a smaller one that accepts them itself. Returns the clean-up.
 */
export function acceptFileDrops(area: HTMLElement, { onDrop, onDragOverChange }: DropTarget): () => void {
  const react = (event: DragEvent) => {
    const { type, dataTransfer, relatedTarget } = event;
    if (!dataTransfer?.types.includes('Files')) return;
    event.preventDefault();
    event.stopPropagation();
    if (type === 'dragenter') onDragOverChange?.(true);
    else if (type === 'dragover') dataTransfer.dropEffect = 'copy';
    else if (type === 'drop') {
      onDragOverChange?.(false);
      onDrop([...dataTransfer.files]);
    } else if (findArea(relatedTarget) !== area) onDragOverChange?.(false);
  };
  const events = ['dragenter', 'dragleave', 'dragover', 'drop'] as const;
  for (const name of events) area.addEventListener(name, react);
  areas.add(area);
  return () => {
    areas.delete(area);
    for (const name of events) area.removeEventListener(name, react);
  };
}

/**
 * Returns the area to which the pointer has moved. Counting the enter and leave events of all elements would go wrong,
 * because an element that is removed under the pointer, as in a growing reply, gets no leave event.
 */
function findArea(target: EventTarget | null): Element | null {
  let element = target instanceof Element ? target : null;
  while (element && !areas.has(element)) element = element.parentElement;
  return element;
}
