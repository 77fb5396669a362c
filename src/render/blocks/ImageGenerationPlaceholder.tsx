/*
 * Shows an animated canvas of dots with a status label for screen readers; `startDotField` does
 * the drawing outside React.
 */
import { useEffect, useRef } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { startDotField } from './dotField';
import './ImageGenerationPlaceholder.css';

/** Shown in place of an image that is still being generated. */
export function ImageGenerationPlaceholder() {
  const { t } = useLocale();
  const canvas = useRef<HTMLCanvasElement>(null);
  // The stop function of `startDotField` becomes the cleanup of the effect, so unmounting ends its
  // frames and observers.
  useEffect(() => (canvas.current ? startDotField(canvas.current) : undefined), []);

  return (
    <div
      className="qv-image-generation-placeholder"
      role="status"
      aria-busy="true"
      aria-label={t('chat.imagine.generating')}
    >
      <div className="qv-image-generation-dot-field">
        <canvas ref={canvas} className="qv-image-generation-dot-canvas" aria-hidden />
      </div>
    </div>
  );
}
