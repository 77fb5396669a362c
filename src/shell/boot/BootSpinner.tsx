import { AppIcon } from '../../kit/icons/AppIcon';
import './BootSpinner.css';

interface BootSpinnerProps {
  label: string;
  /** Says at once what the user waits for. A short wait stays blank at first, and then needs no words. */
  isLong?: boolean;
}

/** Fills the window while there is nothing else to show. */
export function BootSpinner({ label, isLong = false }: BootSpinnerProps) {
  if (isLong) {
    return (
      <div role="status" className="qv-boot-spinner is-long">
        <AppIcon name="loading" size={22} className="qv-spin" />
        {label}
      </div>
    );
  }
  return (
    <div role="status" aria-label={label} className="qv-boot-spinner">
      <AppIcon name="loading" size={22} className="qv-spin" />
    </div>
  );
}
