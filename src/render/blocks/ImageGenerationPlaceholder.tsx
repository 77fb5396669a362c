import { useEffect, useRef } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { startDotField } from './dotField';
import './ImageGenerationPlaceholder.css';

/** Stands in for a picture that is still being made. */
export function ImageGenerationPlaceholder() {
  const { t } = useLocale();
  const canvas = useRef<HTMLCanvasElement>(null);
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
