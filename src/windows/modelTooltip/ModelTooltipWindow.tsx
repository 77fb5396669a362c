import { useEffect, useState } from 'react';
import { tokenizeModelDescription } from '../../render/message/modelCard/modelDescription';
import { useWindowHeight } from '../popup/useWindowHeight';
import '../popup/popup.css';
import './ModelTooltipWindow.css';

/** What the model is good for whose row the pointer rests on. */
export function ModelTooltipWindow() {
  const [shown, setShown] = useState({ count: 0, description: '' });
  useEffect(
    () =>
      window.desktopBridge?.on('model-tooltip:set-content', ({ description }) =>
        setShown(({ count }) => ({ count: count + 1, description })),
      ),
    [],
  );
  // The host waits for the size of each text, so none may count as known from the last one.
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
          // The links look like those of the main window, but a popup opens nothing.
          // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one text
          token.type === 'text' ? token.value : <em key={index}>{token.text}</em>,
        )}
      </div>
    </div>
  );
}
