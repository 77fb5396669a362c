import { type RefObject, useEffect, useEffectEvent, useState } from 'react';

/**
 * Takes files that are dropped anywhere beside the composer, too, because few aim at it. Answers whether some are on their way.
 * Where they are not welcome, nothing invites to drop them.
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
    // Every child of the area that the pointer crosses sends an enter and a leave of its own.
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
