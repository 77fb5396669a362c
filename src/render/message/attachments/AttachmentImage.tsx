import { type ComponentProps, type CSSProperties, useState } from 'react';
import { isStoredFileUrl } from '../../../../common/storedFileUrl';
import type { Attachment } from '../../../foundation/records/attachment';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { carryImage } from './carryImage';
import { useImageWithFallback } from './useImageWithFallback';
import { useRestsNear } from './useRestsNear';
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
  const Image = isStoredFileUrl(src) ? StoredImage : LazyImage;
  return (
    <Image
      key={src}
      src={src}
      alt={fileName}
      style={style}
      placeholderSize={placeholderSize}
      onError={() => onError(src)}
      onDragStart={(event) => carryImage(event, attachment)}
    />
  );
}

type ImageProps = ComponentProps<'img'> & Pick<AttachmentImageProps, 'placeholderSize'>;

function LazyImage({ placeholderSize: _, alt, ...props }: ImageProps) {
  return <img alt={alt} loading="lazy" decoding="async" {...props} />;
}

/**
 * For the local database. Loading an image from there takes a while, so this skips those that are only scrolled past.
 */
function StoredImage({ placeholderSize, alt, style, ...props }: ImageProps) {
  const [place, hasRested] = useRestsNear<HTMLSpanElement>();
  const [isLoaded, setIsLoaded] = useState(false);
  if (!hasRested) {
    return <span ref={place} role="img" aria-label={alt} className="qv-missing-image" style={placeholderSize} />;
  }
  return (
    <img
      alt={alt}
      className={isLoaded ? undefined : 'qv-missing-image'}
      style={isLoaded ? style : { ...style, ...placeholderSize }}
      decoding="async"
      onLoad={() => setIsLoaded(true)}
      {...props}
    />
  );
}
