import type { CSSProperties } from 'react';
import { getFileTypeInfo } from '../../kit/icons/fileTypes';
import './FileBadge.css';

interface FileBadgeProps {
  fileName: string;
  mimeType: string;
  /** Whether the badge is in a tile, not in a row of a list. */
  isLarge?: boolean;
}

/** Shows the type of a file, in the colour of that type. */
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
