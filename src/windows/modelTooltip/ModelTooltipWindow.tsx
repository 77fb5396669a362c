import { useEffect, useState } from 'react';
import { tokenizeModelDescription } from '../../render/message/modelCard/modelDescription';
import { useWindowHeight } from '../popup/useWindowHeight';
import '../popup/popup.css';
import './ModelTooltipWindow.css';

/** The description of the model under the pointer in the model picker. */
export function ModelTooltipWindow() {
  const [shown, setShown] = useState({ count: 0, description: '' });
  useEffect(
    () =>
      window.desktopBridge?.on('model-tooltip:set-content', ({ description }) =>
        setShown(({ count }) => ({ count: count + 1, description })),
      ),
    [],
  );
  // Remounted for each text: the host waits for its size, even if that is the same as before.
  return shown.description && <ModelTooltip key={shown.count} description={shown.description} />;
}

function ModelTooltip({ description }: { description: string }) {
  const bridge = window.desktopBridge;
  const box = useWindowHeight<HTMLDivElement>((heightPx) => void bridge?.invoke('model-tooltip:resize', heightPx));
  return (
    <div
      className="qv-popup"
      role="tooltip"
      onMouseEnter={() => bridge?.invoke('model-tooltip:cancel-hide')}
      onMouseLeave={() => bridge?.invoke('model-tooltip:start-hide')}
    >
      <div ref={box} className="qv-model-tip">
        {tokenizeModelDescription(description).map((token, index) =>
          // Links have the colour of those in the main window, but can't be opened from a popup.
          // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one text
          token.type === 'text' ? token.value : <em key={index}>{token.text}</em>,
        )}
      </div>
    </div>
  );
}
