/*
 * Renders a generated image as a button with a separate download button beside it. One limit,
 * chosen by `large`, caps the wrapper and the picture, and the picture's known size, if any, is
 * fitted into it. The thumbnail is tried before the full image, whereas a download starts from the
 * attachment itself.
 */
import type { Attachment } from '../../../foundation/records/attachment';
import { useLocale } from '../../../i18n/localeStore';
import { TooltipButton } from '../../../kit/tooltips/TooltipButton';
import { TooltipIconButton } from '../../../kit/tooltips/TooltipIconButton';
import { AttachmentImage } from './AttachmentImage';
import { fitPicture } from './attachmentTileSize';
import { saveImage } from './saveImage';
import './GeneratedImageTile.css';

interface GeneratedImageTileProps {
  attachment: Attachment;
  /** The only image of its reply. */
  large: boolean;
  onClick: () => void;
}

/** Shows an image that a model generated. */
export function GeneratedImageTile({ attachment, large, onClick }: GeneratedImageTileProps) {
  const { t } = useLocale();
  const limit = large ? 360 : 172;
  // Null if a side is missing or not positive. With a limit of 360, a 1000 × 500 picture gets 360
  // × 180, while one of 100 × 50 keeps its size.
  const size = fitPicture(attachment, { width: limit, height: limit });
  return (
    <div className="qv-generated-image" style={{ maxWidth: limit }}>
      <TooltipButton tooltip={attachment.fileName} onClick={onClick}>
        <AttachmentImage
          attachment={attachment}
          placeholderSize={large ? { width: 320, height: 240 } : { width: 172, height: 129 }}
          // With a known size, the content below doesn't move when the image loads.
          style={
            size
              ? { width: size.width, aspectRatio: `${size.width} / ${size.height}` }
              : { maxWidth: `min(${limit}px, 100%)`, maxHeight: limit }
          }
        />
      </TooltipButton>
      <TooltipIconButton
        label={t('chat.imagine.download')}
        icon="saveTo"
        iconSize={14}
        className="qv-generated-image-download"
        onClick={() => saveImage(attachment)}
      />
    </div>
  );
}
