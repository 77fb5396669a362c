import { type CSSProperties, type ReactNode, useRef } from 'react';
import { createPortal } from 'react-dom';
import { useEscapeKey } from '../useEscapeKey';
import { useModalFocus } from './useModalFocus';

interface DialogProps {
  /** Escape or a press on the backdrop; the caller unmounts the dialog. */
  onClose: () => void;
  /** What is entered here ends with the dialog, so a press on the backdrop leaves it open. */
  holdsInput?: boolean;
  /** The accessible name, or with `labelledBy` the id of the element that holds it. */
  label?: string;
  labelledBy?: string;
  describedBy?: string;
  role?: 'dialog' | 'alertdialog';
  /** In px; never wider than the window. */
  width?: number;
  className?: string;
  backdropClassName?: string;
  style?: CSSProperties;
  children: ReactNode;
}

/**
 * A modal surface in the middle of the window: backdrop, focus kept inside and given back, Escape.
 * The element with `data-initial-focus` takes the focus first, else the first control.
 */
export function Dialog({
  onClose,
  holdsInput = false,
  label,
  labelledBy,
  describedBy,
  role = 'dialog',
  width = 340,
  className,
  backdropClassName,
  style,
  children,
}: DialogProps) {
  const surface = useRef<HTMLDivElement>(null);
  useModalFocus(surface);
  useEscapeKey(onClose);

  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: a press beside the dialog closes it; Escape does the same
    <div
      role="presentation"
      className={backdropClassName ? `qv-backdrop ${backdropClassName}` : 'qv-backdrop'}
      onMouseDown={(event) => {
        // A portal hands its events to the component that opened it; they are no business of the page below.
        event.stopPropagation();
        if (event.target !== event.currentTarget) return;
        // The browser would take the focus away again after the dialog has given it back.
        event.preventDefault();
        if (!holdsInput) onClose();
      }}
      onClick={(event) => event.stopPropagation()}
    >
      {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: both roles are dialogs */}
      <div
        ref={surface}
        role={role}
        aria-modal="true"
        aria-label={label}
        aria-labelledby={labelledBy}
        aria-describedby={describedBy}
        tabIndex={-1}
        className={className ? `qv-dialog ${className}` : 'qv-dialog'}
        style={{ width, ...style }}
      >
        {children}
      </div>
    </div>,
    document.body,
  );
}
