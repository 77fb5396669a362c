import { AppIcon } from '../../kit/icons/AppIcon';
import './BootSpinner.css';

interface BootSpinnerProps {
  label: string;
  /**
   * Shows the spinner with its label at once. Otherwise the spinner appears only after a moment, and has no visible
   * text.
   */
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
