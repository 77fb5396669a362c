import type { CSSProperties } from 'react';
import { getFileTypeInfo } from '../../kit/icons/fileTypes';
import './FileBadge.css';

interface FileBadgeProps {
  fileName: string;
  mimeType: string;
  /** Alone in a tile, not one of many in rows. */
  isLarge?: boolean;
}

/** The kind of a file in its colour. */
export function FileBadge({ fileName, mimeType, isLarge = false }: FileBadgeProps) {
  const { color, iconText } = getFileTypeInfo(fileName, mimeType);
  return (
    <span
      className={isLarge ? 'qv-file-badge qv-file-badge--large' : 'qv-file-badge'}
      style={{ '--file-color': color } as CSSProperties}
    >
      {iconText}
    </span>
  );
}
