import { type RefObject, useEffect, useEffectEvent, useState } from 'react';

/**
 * Also accepts files that are dropped beside the composer, because few users aim at it. Returns whether files are being
 * dragged over the area. Returns false if they aren't welcome, so that nothing invites to drop them.
 */
export function useFileDrop(
  composer: RefObject<HTMLElement | null>,
  onDrop: (files: File[]) => void,
  { isWelcome }: { isWelcome: boolean },
): boolean {
  const [isDragOver, setIsDragOver] = useState(false);
  const takeFiles = useEffectEvent(onDrop);

  useEffect(() => {
    const area = composer.current?.closest<HTMLElement>('.qv-web-main') ?? composer.current;
    if (!area) return;
    // Each child element also fires enter and leave events, so these are counted.
    let depth = 0;
    const enterDepth = (next: number) => {
      depth = Math.max(0, next);
      setIsDragOver(depth > 0);
    };
    const react = (event: DragEvent) => {
      const { type, dataTransfer } = event;
      if (!dataTransfer?.types.includes('Files')) return;
      event.preventDefault();
      if (type === 'dragenter') enterDepth(depth + 1);
      else if (type === 'dragleave') enterDepth(depth - 1);
      else if (type === 'dragover') dataTransfer.dropEffect = 'copy';
      else {
        enterDepth(0);
        takeFiles([...dataTransfer.files]);
      }
    };
    const events = ['dragenter', 'dragleave', 'dragover', 'drop'] as const;
    for (const name of events) area.addEventListener(name, react);
    return () => {
      for (const name of events) area.removeEventListener(name, react);
    };
  }, [composer]);

  return isDragOver && isWelcome;
}
