import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { acceptFileDrops } from '../../kit/acceptFileDrops';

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
    return acceptFileDrops(area, { onDrop: (files) => takeFiles(files), onDragOverChange: setIsDragOver });
  }, [composer]);

  return isDragOver && isWelcome;
}
