import type { CSSProperties } from 'react';
import type { Attachment } from '../../../foundation/records/attachment';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { carryImage } from './carryImage';
import { useImageWithFallback } from './useImageWithFallback';
import './AttachmentImage.css';

interface AttachmentImageProps {
  attachment: Attachment;
  /** The size of the box that is shown if no image loads. */
  placeholderSize: { width: number; height: number };
  /** Shows the full image, and the thumbnail only if that fails. Default: the other way round. */
  preferSource?: boolean;
  style?: CSSProperties;
}

export function AttachmentImage({ attachment, placeholderSize, preferSource, style }: AttachmentImageProps) {
  const { url, thumbnailBase64, fileName } = attachment;
  const [primary, fallback] = preferSource ? [url, thumbnailBase64] : [thumbnailBase64, url];
  const { src, onError } = useImageWithFallback(primary, fallback);
  if (!src) {
    return (
      <span role="img" aria-label={fileName} title={fileName} className="qv-missing-image" style={placeholderSize}>
        <AppIcon name="image" size={20} />
      </span>
    );
  }
  return (
    <img
      src={src}
      alt={fileName}
      style={style}
      loading="lazy"
      decoding="async"
      onError={() => onError(src)}
      onDragStart={(event) => carryImage(event, attachment)}
    />
  );
}
