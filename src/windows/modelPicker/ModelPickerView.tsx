import type { ReactNode } from 'react';
import { useFloatingMenu } from '../../kit/menus/useFloatingMenu';
import { useWindowHeight } from '../popup/useWindowHeight';

interface ModelPickerViewProps {
  label: string;
  /** For a group of models: Escape and the left arrow key go back. */
  onBack?: () => void;
  children: ReactNode;
}

/** A menu that fills its window, and scrolls if the screen is too low for it. */
export function ModelPickerView({ label, onBack, children }: ModelPickerViewProps) {
  const bridge = window.desktopBridge;
  const dismiss = () => void bridge?.invoke('model-dropdown:dismiss');
  const menuProps = useFloatingMenu({ anchor: null, onClose: dismiss, onEscape: onBack, onBack });
  const list = useWindowHeight<HTMLDivElement>(
    (heightPx) => void bridge?.invoke('model-dropdown:resize', window.innerWidth, heightPx),
  );
  return (
    <div {...menuProps} className="qv-popup qv-model-window" role="dialog" aria-label={label}>
      <div ref={list} className="qv-model-window-list">
        {children}
      </div>
    </div>
  );
}
