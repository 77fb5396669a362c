/*
 * Splits the attachments into images and other files and renders each as a button that hands its
 * own attachment to the parent's callbacks. Image tiles get their size from the number of images,
 * and the image component reports nothing back, so the grid keeps no state. A click on a file goes
 * through a check of its name and type first, while a context menu is passed on for both groups.
 */
import type { MouseEvent } from 'react';
import { attachmentKind } from '../../../../common/attachmentKind';
import type { Attachment } from '../../../foundation/records/attachment';
import { formatBytes } from '../../../i18n/formatBytes';
import { FileTypeBadge } from '../../../kit/icons/FileTypeBadge';
import { getFileTypeInfo, isPdfFile, isTextPreviewableFile } from '../../../kit/icons/fileTypes';
import { AttachmentImage } from './AttachmentImage';
import { attachmentTileSize } from './attachmentTileSize';
import './AttachmentGrid.css';

interface AttachmentGridProps {
  attachments: readonly Attachment[];
  onImageClick: (attachment: Attachment) => void;
  /** Called only for files that the side panel can show. */
  onFileClick: (attachment: Attachment) => void;
  onAttachmentContextMenu: (event: MouseEvent, attachment: Attachment) => void;
}

/** Shows the attachments of a question: images first, then the files. */
export function AttachmentGrid({
  attachments,
  onImageClick,
  onFileClick,
  onAttachmentContextMenu,
}: AttachmentGridProps) {
  // This filter and the next are exact opposites, so an attachment lands in one group only, and
  // each group keeps the order of the list.
  const images = attachments.filter(({ mimeType }) => attachmentKind(mimeType) === 'image');
  const files = attachments.filter(({ mimeType }) => attachmentKind(mimeType) !== 'image');
  return (
    <div className="qv-attachments">
      {images.length > 0 && (
        <div className="qv-attached-images">
          {images.map((image) => {
            // Only images count here, so a single picture beside several files still gets the
            // larger limit. A 4000 × 3000 picture becomes 192 × 144 alone, but 112 × 84 beside a
            // second one.
            const size = attachmentTileSize(image, images.length);
            // If the size is unknown, the loaded image determines the size of its tile.
            const style = image.width && image.height ? size : { maxWidth: size.width, maxHeight: size.height };
            return (
              <button
                key={image.id}
                type="button"
                onClick={() => onImageClick(image)}
                onContextMenu={(event) => onAttachmentContextMenu(event, image)}
              >
                <AttachmentImage attachment={image} placeholderSize={size} style={style} preferSource />
              </button>
            );
          })}
        </div>
      )}
      {files.map((file) => (
        <button
          key={file.id}
          type="button"
          className="qv-attached-file"
          // Not disabled, because a disabled button would ignore right clicks.
          aria-disabled={!canOpenFile(file)}
          onClick={() => canOpenFile(file) && onFileClick(file)}
          onContextMenu={(event) => onAttachmentContextMenu(event, file)}
        >
          <FileTypeBadge fileName={file.fileName} mimeType={file.mimeType} size={34} />
          <span>
            <span className="qv-truncate">{file.fileName}</span>
            <span className="qv-attached-file-facts">
              {getFileTypeInfo(file.fileName, file.mimeType).label} · {formatBytes(file.sizeBytes)}
            </span>
          </span>
        </button>
      ))}
    </div>
  );
}

/**
 * Decides both the `aria-disabled` state and whether a click has an effect. The click handler has
 * to ask again, since `aria-disabled` alone doesn't stop clicks.
 */
function canOpenFile({ fileName, mimeType }: Attachment): boolean {
  return isTextPreviewableFile(fileName, mimeType) || isPdfFile(fileName, mimeType);
}
