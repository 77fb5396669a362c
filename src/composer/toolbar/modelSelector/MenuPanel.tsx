import {
  type CSSProperties,
  type KeyboardEvent,
  type MouseEventHandler,
  type ReactNode,
  useEffect,
  useRef,
} from 'react';
import { createPortal } from 'react-dom';
import { keepTabInside, tabStopsIn } from '../../../shell/kit/focusInside';

interface MenuPanelProps {
  label: string;
  className?: string;
  style: CSSProperties;
  /** Whether the keyboard goes on from here when the panel opens. */
  takesFocus: boolean;
  onMouseEnter: MouseEventHandler;
  onMouseLeave: MouseEventHandler;
  /** The left arrow key. */
  onBack?: () => void;
  children: ReactNode;
}

/** One floating panel of the model menu. The arrow keys move through its rows. */
export function MenuPanel({ label, className, style, takesFocus, onBack, children, ...hover }: MenuPanelProps) {
  const panel = useRef<HTMLDivElement>(null);
  const takesFocusAtFirst = useRef(takesFocus);
  useEffect(() => {
    if (!panel.current || !takesFocusAtFirst.current) return;
    const current = panel.current.querySelector<HTMLElement>('[aria-current="true"]');
    (current ?? tabStopsIn(panel.current)[0])?.focus();
  }, []);

  function onKeyDown(event: KeyboardEvent<HTMLDivElement>) {
    keepTabInside(event, event.currentTarget);
    const isInField = event.target instanceof HTMLInputElement;
    if (event.key === 'ArrowLeft' && onBack && !isInField) onBack();
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!step) return;
    event.preventDefault();
    const stops = tabStopsIn(event.currentTarget);
    const next = stops.indexOf(document.activeElement as HTMLElement) + step;
    stops.at(next % stops.length)?.focus();
  }

  return createPortal(
    <div
      ref={panel}
      role="dialog"
      aria-label={label}
      tabIndex={-1}
      className={['qv-menu qv-menu--solid qv-model-menu', className].filter(Boolean).join(' ')}
      style={style}
      onKeyDown={onKeyDown}
      // The panel's own field may take the focus; the toolbar around it would not let it.
      onMouseDown={(event) => event.stopPropagation()}
      {...hover}
    >
      {children}
    </div>,
    document.body,
  );
}
