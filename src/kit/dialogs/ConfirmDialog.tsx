import { type ReactNode, useId } from 'react';
import { Button } from '../Button';
import { Dialog } from './Dialog';

interface ConfirmDialogProps {
  isOpen: boolean;
  title: string;
  /** Omit it if the title is enough. */
  message?: ReactNode;
  confirmLabel: string;
  cancelLabel: string;
  /** For actions that can't be undone. */
  danger?: boolean;
  /** Set this while the action runs: the buttons are disabled, and the dialog stays open. */
  busy?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
  role?: 'dialog' | 'alertdialog';
  titleId?: string;
  className?: string;
  backdropClassName?: string;
}

export function ConfirmDialog({ isOpen, ...props }: ConfirmDialogProps) {
  return isOpen ? <OpenConfirmDialog {...props} /> : null;
}

function OpenConfirmDialog({
  title,
  message,
  confirmLabel,
  cancelLabel,
  danger = false,
  busy = false,
  onConfirm,
  onCancel,
  titleId,
  ...dialogProps
}: Omit<ConfirmDialogProps, 'isOpen'>) {
  const ownId = useId();
  const headingId = titleId ?? `${ownId}-title`;
  const messageId = `${ownId}-message`;
  return (
    <Dialog
      {...dialogProps}
      labelledBy={headingId}
      describedBy={message ? messageId : undefined}
      onClose={() => {
        if (!busy) onCancel();
      }}
    >
      <h2 id={headingId} className="qv-dialog-title">
        {title}
      </h2>
      {message && (
        <p id={messageId} className="qv-dialog-message">
          {message}
        </p>
      )}
      <div className="qv-dialog-actions">
        <Button disabled={busy} onClick={onCancel}>
          {cancelLabel}
        </Button>
        <Button variant={danger ? 'danger' : 'primary'} disabled={busy} data-initial-focus onClick={onConfirm}>
          {confirmLabel}
        </Button>
      </div>
    </Dialog>
  );
}
