import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import './SuggestionPopover.css';

const WIDTH = 264;
const LIST_MAX_HEIGHT = 296;
const GAP = 6;
const MARGIN = 8;

interface SuggestionPopoverProps {
  /** Where the composer's card is, in viewport pixels. */
  anchorRect: DOMRect;
  children: ReactNode;
  /** Stays in place while the list scrolls. */
  footer?: ReactNode;
  onClose: () => void;
}

/** A list that opens while the user types. The focus stays in the text. */
export function SuggestionPopover({ anchorRect, children, footer, onClose }: SuggestionPopoverProps) {
  const popover = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const [isAbove, setIsAbove] = useState(false);
  const roomBelow = Math.max(0, window.innerHeight - MARGIN - anchorRect.bottom - GAP);
  const roomAbove = Math.max(0, anchorRect.top - GAP - MARGIN);

  // Its content changes with every letter, and with it the side on which it fits.
  useLayoutEffect(() => {
    if (!popover.current || !list.current) return;
    const footerHeight = popover.current.offsetHeight - list.current.offsetHeight;
    const needed = Math.min(list.current.scrollHeight, LIST_MAX_HEIGHT) + footerHeight;
    setIsAbove(needed > roomBelow && roomBelow < roomAbove);
  });

  const close = useEffectEvent(onClose);
  useEffect(() => {
    const onMouseDown = (event: MouseEvent) => {
      if (!popover.current?.contains(event.target as Node)) close();
    };
    // One tick later, so that the press that opened the list does not close it.
    const timer = setTimeout(() => document.addEventListener('mousedown', onMouseDown));
    return () => {
      clearTimeout(timer);
      document.removeEventListener('mousedown', onMouseDown);
    };
  }, []);

  const left = Math.max(MARGIN, Math.min(anchorRect.left, window.innerWidth - WIDTH - MARGIN));
  const place = isAbove
    ? { bottom: window.innerHeight - anchorRect.top + GAP, maxHeight: roomAbove }
    : { top: anchorRect.bottom + GAP, maxHeight: roomBelow };

  return createPortal(
    <div ref={popover} className="qv-menu qv-suggestion-popover" style={{ width: WIDTH, left, ...place }}>
      <div ref={list} className="qv-suggestion-list" style={{ maxHeight: LIST_MAX_HEIGHT }}>
        {children}
      </div>
      {footer}
    </div>,
    document.body,
  );
}
