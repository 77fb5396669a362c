import { type CSSProperties, type ReactNode, useRef } from 'react';
import { createPortal } from 'react-dom';
import { useEscapeKey } from '../useEscapeKey';
import { useModalFocus } from './useModalFocus';

interface DialogProps {
  /** Called on Escape and on a press on the backdrop. The caller unmounts the dialog. */
  onClose: () => void;
  /**
   * The dialog stays open after a press on the backdrop, and on Escape once something was entered. Otherwise that would
   * be lost.
   */
  holdsInput?: boolean;
  /** The accessible name. Or set `labelledBy` to the id of the element that contains it. */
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
 * A modal dialog in the middle of the window, with a backdrop. Traps the focus, restores it afterwards and closes on
 * Escape. The element with `data-initial-focus` is focused first, or else the first control.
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
  const hasInput = useRef(false);
  useEscapeKey(() => {
    if (!holdsInput || !hasInput.current) onClose();
  });

  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: a press beside the dialog closes it; Escape does the same
    <div
      role="presentation"
      className={backdropClassName ? `qv-backdrop ${backdropClassName}` : 'qv-backdrop'}
      onMouseDown={(event) => {
        // React events bubble through portals. Without this, the component that opened the dialog would handle them,
        // too.
        event.stopPropagation();
        if (event.target !== event.currentTarget) return;
        // Otherwise the browser would move the focus away again after the dialog has restored it.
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
        onInput={() => {
          hasInput.current = true;
        }}
        className={className ? `qv-dialog ${className}` : 'qv-dialog'}
        style={{ width, ...style }}
      >
        {children}
      </div>
    </div>,
    document.body,
  );
}
