import type { LibraryFile } from '../../foundation/api/filesApi';
import { AppIcon } from '../../kit/icons/AppIcon';
import { useImageWithFallback } from '../../render/message/attachments/useImageWithFallback';
import { FileBadge } from './FileBadge';
import { isImageFile } from './openLibraryFile';

interface FileThumbnailProps {
  file: LibraryFile;
  /** Whether the thumbnail is in a tile, not in a row of a list. */
  isLarge?: boolean;
}

/** Shows the image itself, or the type of any other file. */
export function FileThumbnail({ file, isLarge = false }: FileThumbnailProps) {
  if (isImageFile(file)) return <Picture file={file} iconSize={isLarge ? 26 : 16} />;
  return <FileBadge fileName={file.file_name} mimeType={file.mime_type} isLarge={isLarge} />;
}

function Picture({ file, iconSize }: { file: LibraryFile; iconSize: number }) {
  const { src, onError } = useImageWithFallback(file.thumbnail_url, file.url);
  if (!src) return <AppIcon name="image" size={iconSize} />;
  return <img src={src} alt="" loading="lazy" decoding="async" onError={() => onError(src)} />;
}
