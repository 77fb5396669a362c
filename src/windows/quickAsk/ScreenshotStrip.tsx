import { AppIcon } from '../../kit/icons/AppIcon';
import './ScreenshotStrip.css';

export interface QuickAskScreenshot {
  id: string;
  dataUrl: string;
}

interface ScreenshotStripProps {
  screenshots: readonly QuickAskScreenshot[];
  onRemove: (screenshot: QuickAskScreenshot) => void;
}

export function ScreenshotStrip({ screenshots, onRemove }: ScreenshotStripProps) {
  return (
    <div className="qv-quick-ask-shots">
      {screenshots.map((screenshot, index) => (
        <span key={screenshot.id}>
          <img src={screenshot.dataUrl} alt={`Screenshot ${index + 1}`} />
          <button type="button" aria-label={`Remove screenshot ${index + 1}`} onClick={() => onRemove(screenshot)}>
            <AppIcon name="close" size={11} strokeWidth={2.4} />
          </button>
        </span>
      ))}
    </div>
  );
}
