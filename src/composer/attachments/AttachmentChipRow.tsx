import { useState } from 'react';
import { plainName } from '../../../common/plainName';
import { formatBytes } from '../../i18n/formatBytes';
import { AppIcon } from '../../kit/AppIcon';
import { FileTypeBadge } from '../../kit/FileTypeBadge';
import { getFileTypeInfo } from '../../kit/fileTypes';
import { TooltipButton } from '../../kit/TooltipButton';
import { ChipRemoveButton } from '../../render/chips/ChipRemoveButton';
import { ImageLightbox } from '../../render/message/attachments/ImageLightbox';
import { openPickedFile } from './openPickedFile';
import { isPreparing, type PendingAttachment } from './pendingAttachment';
import './AttachmentChipRow.css';

interface AttachmentChipRowProps {
  attachments: readonly PendingAttachment[];
  onRemove: (id: string) => void;
}

export function AttachmentChipRow({ attachments, onRemove }: AttachmentChipRowProps) {
  return (
    <div className="qv-attachment-row">
      {attachments.map((attachment) => (
        <div key={attachment.id} className="qv-attachment">
          {attachment.previewUrl ? (
            <ImageTile attachment={attachment} previewUrl={attachment.previewUrl} />
          ) : (
            <FileChip attachment={attachment} />
          )}
          <ChipRemoveButton
            size="small"
            target={plainName(attachment.file.name)}
            onClick={() => onRemove(attachment.id)}
          />
        </div>
      ))}
    </div>
  );
}

function ImageTile({ attachment, previewUrl }: { attachment: PendingAttachment; previewUrl: string }) {
  const [isOpen, setIsOpen] = useState(false);
  const [isBroken, setIsBroken] = useState(false);
  const { name } = attachment.file;
  return (
    <>
      <TooltipButton
        className="qv-attachment-tile"
        aria-label={name}
        tooltip={attachment.error ?? 'Click to preview'}
        disabled={isBroken}
        onClick={() => setIsOpen(true)}
      >
        {!isBroken && <img src={previewUrl} alt="" onError={() => setIsBroken(true)} />}
        {isPreparing(attachment) && (
          <span className="qv-attachment-veil">
            <UploadSpinner />
          </span>
        )}
        {attachment.error && (
          <span className="qv-attachment-veil qv-attachment-veil--failed">
            <AppIcon name="close" size={18} />
          </span>
        )}
      </TooltipButton>
      {isOpen && <ImageLightbox url={previewUrl} fileName={name} onClose={() => setIsOpen(false)} />}
    </>
  );
}

function FileChip({ attachment }: { attachment: PendingAttachment }) {
  const { file, error, result } = attachment;
  const { label } = getFileTypeInfo(file.name, file.type);
  return (
    <TooltipButton
      className="qv-attachment-file"
      tooltip={error ?? 'Click to preview'}
      onClick={() => openPickedFile(file)}
    >
      <span className="qv-attachment-badge">
        {isPreparing(attachment) ? (
          <UploadSpinner />
        ) : (
          <FileTypeBadge fileName={file.name} mimeType={file.type} size={32} />
        )}
      </span>
      <span className="qv-attachment-text">
        <span className="qv-attachment-name qv-truncate">{plainName(file.name)}</span>
        <span className="qv-attachment-facts qv-truncate">
          {label}
          {result && ` · ${formatBytes(result.sizeBytes)}`}
          {error && <em> · Error</em>}
        </span>
      </span>
    </TooltipButton>
  );
}

function UploadSpinner() {
  return <AppIcon name="loading" size={16} className="qv-spin" />;
}
