import { useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useLocale } from '../../../i18n/localeStore';
import { useModalFocus } from '../../../kit/dialogs/useModalFocus';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { TooltipButton } from '../../../kit/tooltips/TooltipButton';
import { useEscapeKey } from '../../../kit/useEscapeKey';
import { carryImage } from './carryImage';
import './ImageLightbox.css';

interface ImageLightboxProps {
  url: string;
  fileName: string;
  onClose: () => void;
  /** If set, there is a button to save the image. */
  onDownload?: () => void;
}

/** Shows an image over the whole window. A click outside the image closes it. */
export function ImageLightbox({ url, fileName, onClose, onDownload }: ImageLightboxProps) {
  const { t } = useLocale();
  const surface = useRef<HTMLDivElement>(null);
  const [isBroken, setIsBroken] = useState(false);
  useModalFocus(surface);
  useEscapeKey(onClose);
  return createPortal(
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape and the button close it as well
    <div
      ref={surface}
      role="dialog"
      aria-modal="true"
      aria-label={fileName}
      tabIndex={-1}
      className="qv-image-lightbox"
      onClick={(event) => {
        // React events bubble through portals to the component that opened the image.
        event.stopPropagation();
        if (!(event.target instanceof HTMLImageElement)) onClose();
      }}
    >
      <figure>
        {isBroken ? (
          <AppIcon name="image" size={40} strokeWidth={1.2} />
        ) : (
          <img
            src={url}
            alt={fileName}
            onError={() => setIsBroken(true)}
            onDragStart={(event) => carryImage(event, { url, fileName })}
          />
        )}
        <figcaption className="qv-truncate">{fileName}</figcaption>
      </figure>
      {onDownload && (
        <TooltipButton
          className="qv-image-lightbox-download"
          tooltip={t('chat.files.download')}
          aria-label={t('chat.files.download')}
          onClick={(event) => {
            event.stopPropagation();
            onDownload();
          }}
        >
          <AppIcon name="download" size={18} />
        </TooltipButton>
      )}
      <TooltipButton tooltip={t('common.close')} aria-label={t('common.close')}>
        <AppIcon name="close" size={20} />
      </TooltipButton>
    </div>,
    document.body,
  );
}
