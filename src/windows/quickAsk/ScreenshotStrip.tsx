/*
 * Shows the screenshots of a question in order, each with a button that removes it. It keeps no
 * list of its own: the button reports the index, which is 0 for "Remove screenshot 1", and the
 * parent passes a shorter `dataUrls`.
 */
import { AppIcon } from '../../kit/icons/AppIcon';
import './ScreenshotStrip.css';

interface ScreenshotStripProps {
  dataUrls: readonly string[];
  onRemove: (index: number) => void;
}

export function ScreenshotStrip({ dataUrls, onRemove }: ScreenshotStripProps) {
  return (
    <div className="qv-quick-ask-shots">
      {dataUrls.map((dataUrl, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two screenshots can be the same, and the elements have no state
        <span key={index}>
          <img src={dataUrl} alt={`Screenshot ${index + 1}`} />
          <button type="button" aria-label={`Remove screenshot ${index + 1}`} onClick={() => onRemove(index)}>
            <AppIcon name="close" size={11} strokeWidth={2.4} />
          </button>
        </span>
      ))}
    </div>
  );
}
