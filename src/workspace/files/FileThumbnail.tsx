import type { CSSProperties } from 'react';
import type { LibraryFile } from '../../foundation/api/filesApi';
import { AppIcon } from '../../kit/AppIcon';
import { getFileTypeInfo } from '../../kit/fileTypes';
import { useImageWithFallback } from '../../render/message/attachments/useImageWithFallback';
import { isImageFile } from './openLibraryFile';

interface FileThumbnailProps {
  file: LibraryFile;
  /** Alone in a tile, not one of many in rows. */
  isLarge?: boolean;
}

/** The picture itself, or the kind of file in its colour. */
export function FileThumbnail({ file, isLarge = false }: FileThumbnailProps) {
  if (isImageFile(file)) return <Picture file={file} iconSize={isLarge ? 26 : 16} />;
  const { color, iconText } = getFileTypeInfo(file.file_name, file.mime_type);
  return (
    <span
      className={isLarge ? 'qv-file-badge qv-file-badge--large' : 'qv-file-badge'}
      style={{ '--file-color': color } as CSSProperties}
    >
      {iconText}
    </span>
  );
}

function Picture({ file, iconSize }: { file: LibraryFile; iconSize: number }) {
  const { src, onError } = useImageWithFallback(file.thumbnail_url, file.url);
  if (!src) return <AppIcon name="image" size={iconSize} />;
  return <img src={src} alt="" loading="lazy" decoding="async" onError={() => onError(src)} />;
}
