import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../Button';
import { Dialog } from './Dialog';
import './FormDialog.css';

interface FormDialogProps<Result> {
  title: ReactNode;
  message?: ReactNode;
  /** The current step in a dialog of several steps, such as "Step 1 of 3". */
  step?: string;
  /** The fields. The one with `data-initial-focus` is focused first. */
  children: ReactNode;
  /** An error message, or an empty string to reserve a line for it. */
  fault?: string;

  submitLabel: string;
  /** Shown instead of `submitLabel` while `onSubmit` runs. */
  busyLabel?: string;
  canSubmit?: boolean;
  /**
   * Does the work. If it returns a falsy value, because it failed or another step follows, the dialog stays open and
   * keeps everything that was entered.
   */
  onSubmit: () => Result | Falsy | Promise<Result | Falsy>;
  /** Called with the result after the dialog has closed, but not if the user has closed it before. */
  onDone?: (result: Result) => void;

  cancelLabel?: string;
  /** Called when the dialog should close. The caller unmounts it. */
  onClose: () => void;
  /** Shown at the other end of the button row, such as a button that leads to the previous step. */
  startAction?: ReactNode;

  /** See `Dialog`. Always the case while `onSubmit` runs, so that a press on the backdrop doesn't cancel it. */
  holdsInput?: boolean;
  width?: number;
  className?: string;
}

type Falsy = null | undefined | false;

/**
 * A dialog with fields and a button that submits them. If the user cancels while `onSubmit` runs, its result is
 * ignored: by then the user may be filling in the next dialog.
 */
export function FormDialog<Result>(props: FormDialogProps<Result>) {
  const { title, message, step, children, fault, submitLabel, busyLabel, canSubmit = true, cancelLabel } = props;
  const { onSubmit, onDone, onClose, startAction, holdsInput = true, width = 420, className } = props;
  const { t } = useLocale();
  const titleId = useId();
  const [isBusy, setIsBusy] = useState(false);

  async function submit(event: FormEvent) {
    event.preventDefault();
    if (isBusy || !canSubmit) return;
    const form = event.currentTarget;
    setIsBusy(true);
    try {
      const result = await onSubmit();
      if (!result || !form.isConnected) return;
      onClose();
      onDone?.(result);
    } finally {
      setIsBusy(false);
    }
  }

  return (
    <Dialog
      labelledBy={titleId}
      width={width}
      className={className}
      holdsInput={holdsInput || isBusy}
      onClose={onClose}
    >
      {/* The browser's own validation messages would be in the system's language. */}
      <form noValidate onSubmit={submit}>
        {step && <p className="qv-dialog-step">{step}</p>}
        <h2 id={titleId} className="qv-dialog-title">
          {title}
        </h2>
        {message && <p className="qv-dialog-message">{message}</p>}
        <div className="qv-form">{children}</div>
        {fault !== undefined && (
          <p role="alert" className="qv-field-error qv-form-fault">
            {fault}
          </p>
        )}
        <div className="qv-dialog-actions">
          {startAction && <div className="qv-form-start">{startAction}</div>}
          <Button onClick={onClose}>{cancelLabel ?? t('common.cancel')}</Button>
          <Button type="submit" variant="primary" busy={isBusy} disabled={!canSubmit}>
            {(isBusy && busyLabel) || submitLabel}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
