/*
 * Collects the attachments of the current messages and divides them into a section of images and
 * one of other files. Each attachment is carried together with the id of its message, because a
 * click on it jumps to that message. A section without entries is left out, and a note replaces
 * both if there are no files at all.
 */
import { useMemo } from 'react';
import { attachmentKind } from '../../../common/attachmentKind';
import { useChatStore } from '../../chat/chatStore';
import type { Attachment } from '../../foundation/records/attachment';
import { formatBytes } from '../../i18n/formatBytes';
import { useLocale } from '../../i18n/localeStore';
import { FileTypeBadge } from '../../kit/icons/FileTypeBadge';
import { getFileTypeInfo } from '../../kit/icons/fileTypes';
import { TooltipButton } from '../../kit/tooltips/TooltipButton';
import { AttachmentImage } from '../../render/message/attachments/AttachmentImage';
import { InspectorSection } from './InspectorSection';
import { jumpFromPanel } from './jumpFromPanel';

/**
 * The id of the message is also part of the React key, so the same attachment can occur in several
 * messages without a clash.
 */
interface ConversationFile {
  attachment: Attachment;
  messageId: string;
}

/** All files that were attached or created in the conversation, newest first. */
export function FilesTab() {
  const { t } = useLocale();
  // The memo below saves work only as long as this returns the same array for unchanged messages.
  const messages = useChatStore((state) => state.currentMessages());
  // Reversing the flat list also reverses the files within a message: [a, b] followed by [c]
  // becomes c, b, a. `reverse` works in place, which is harmless to the store because `flatMap`
  // has made a new array.
  const files = useMemo(
    () =>
      messages
        .flatMap(({ id, attachments }) => attachments.map((attachment) => ({ attachment, messageId: id })))
        .reverse(),
    [messages],
  );
  // This filter and the next are exact opposites, so each file lands in one section and the two
  // counts add up to the total.
  const images = files.filter(({ attachment }) => attachmentKind(attachment.mimeType) === 'image');
  const others = files.filter(({ attachment }) => attachmentKind(attachment.mimeType) !== 'image');

  if (files.length === 0) return <p className="qv-side-panel-note">{t('info.files.empty')}</p>;
  return (
    <>
      {images.length > 0 && (
        <InspectorSection title={t('info.files.images')} icon="image" count={images.length}>
          <div className="qv-inspector-images">
            {images.map((file) => (
              <ImageTile key={`${file.messageId} ${file.attachment.id}`} {...file} />
            ))}
          </div>
        </InspectorSection>
      )}
      {others.length > 0 && (
        <InspectorSection title={t('info.files.files')} icon="file" count={others.length}>
          {others.map((file) => (
            <FileRow key={`${file.messageId} ${file.attachment.id}`} {...file} />
          ))}
        </InspectorSection>
      )}
    </>
  );
}

/**
 * The tooltip includes the file name, because the tile shows no name of its own.
 */
function ImageTile({ attachment, messageId }: ConversationFile) {
  const { t } = useLocale();
  return (
    <TooltipButton
      tooltip={`${attachment.fileName} — ${t('info.files.jump')}`}
      onClick={() => jumpFromPanel(messageId)}
    >
      <AttachmentImage attachment={attachment} placeholderSize={{ width: 92, height: 92 }} />
    </TooltipButton>
  );
}

/**
 * The name is already in the row, so the tooltip only says what a click does.
 */
function FileRow({ attachment, messageId }: ConversationFile) {
  const { t } = useLocale();
  const { fileName, mimeType, sizeBytes } = attachment;
  return (
    <TooltipButton
      className="qv-inspector-file"
      tooltip={t('info.files.jump')}
      onClick={() => jumpFromPanel(messageId)}
    >
      <FileTypeBadge fileName={fileName} mimeType={mimeType} />
      <span className="qv-inspector-file-name qv-truncate">{fileName}</span>
      <span className="qv-inspector-caption">
        {getFileTypeInfo(fileName, mimeType).label} · {formatBytes(sizeBytes)}
      </span>
    </TooltipButton>
  );
}
