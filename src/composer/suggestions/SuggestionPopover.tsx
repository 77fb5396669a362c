import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { useFloatingMenu } from '../../kit/menus/useFloatingMenu';
import './SuggestionPopover.css';

const LIST_MAX_HEIGHT = 296;
const LIST_PADDING = 8;
const FOOTER_HEIGHT = 31;
const HEIGHT = { max: LIST_MAX_HEIGHT + LIST_PADDING + FOOTER_HEIGHT, min: 0 };

interface SuggestionPopoverProps {
  /** The composer's card. */
  anchor: HTMLElement;
  children: ReactNode;
  /** Stays in place while the list scrolls. */
  footer?: ReactNode;
  onClose: () => void;
}

/** A list that opens while the user types. The focus stays in the text. */
export function SuggestionPopover({ anchor, children, footer, onClose }: SuggestionPopoverProps) {
  const menuProps = useFloatingMenu({ anchor, gap: 6, height: HEIGHT, takesFocus: false, onClose });
  return createPortal(
    <div {...menuProps} className="qv-menu qv-suggestion-popover">
      <div className="qv-menu-list scrollbar-in-menu" style={{ maxHeight: LIST_MAX_HEIGHT }}>
        {children}
      </div>
      {footer}
    </div>,
    document.body,
  );
}
