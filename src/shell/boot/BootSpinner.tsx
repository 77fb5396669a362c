import { AppIcon } from '../kit/AppIcon';
import './BootSpinner.css';

/** Fills the window while there is nothing else to show. A short wait stays blank. */
export function BootSpinner({ label }: { label: string }) {
  return (
    <div role="status" aria-label={label} className="qv-boot-spinner">
      <AppIcon name="loading" size={22} className="qv-spin" />
    </div>
  );
}
