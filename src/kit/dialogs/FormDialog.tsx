import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../Button';
import { Dialog } from './Dialog';
import './FormDialog.css';

interface FormDialogProps<Result> {
  title: ReactNode;
  message?: ReactNode;
  /** Where the user is in a dialog of several steps, such as "Step 1 of 3". */
  step?: string;
  /** The fields. One with `data-initial-focus` has the focus first. */
  children: ReactNode;
  /** Why it didn't work. Given, if only as an empty text, a line is kept free for it. */
  fault?: string;

  submitLabel: string;
  /** Takes the place of `submitLabel` while `onSubmit` runs. */
  busyLabel?: string;
  canSubmit?: boolean;
  /**
   * Does the work. When it answers nothing, because it failed or another step follows, the dialog stays with all that
   * was entered.
   */
  onSubmit: () => Result | Falsy | Promise<Result | Falsy>;
  /** Goes on with what was made, after the dialog has closed. Not called for a dialog that the user has left before. */
  onDone?: (result: Result) => void;

  cancelLabel?: string;
  /** The caller unmounts the dialog. */
  onClose: () => void;
  /** Stands at the other end of the buttons, such as the way back to the step before. */
  startAction?: ReactNode;

  /** See `Dialog`. */
  holdsInput?: boolean;
  width?: number;
  className?: string;
}

type Falsy = null | undefined | false;

/**
 * Asks for something that one button then does.
 * Late answers are dropped: whoever cancels while `onSubmit` runs may be filling in the next dialog when it ends.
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
    <Dialog labelledBy={titleId} width={width} className={className} holdsInput={holdsInput} onClose={onClose}>
      {/* The browser's own complaints would speak the system's language. */}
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
