/*
 * Renders one on/off option as a row with an icon, a label, a hint and a switch. The row keeps no
 * state: the switch shows `checked` and passes changes to `onChange`.
 */
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';
import { ToggleSwitch } from '../../kit/ToggleSwitch';
import './shareDialogs.css';

interface ShareSwitchRowProps {
  icon: AppIconName;
  label: string;
  hint: string;
  /** Truncates the hint to one line. */
  isHintCut?: boolean;
  /**
   * Comes from the parent, which has to pass the new value back after `onChange` for the row to
   * show it.
   */
  checked: boolean;
  onChange: (next: boolean) => void;
}

export function ShareSwitchRow({ icon, label, hint, isHintCut, checked, onChange }: ShareSwitchRowProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the switch is one of its children
    <label className="qv-share-row">
      <AppIcon name={icon} size={16} />
      <div>
        <b>{label}</b>
        <small className={isHintCut ? 'qv-truncate' : undefined}>{hint}</small>
      </div>
      <ToggleSwitch ariaLabel={label} checked={checked} onChange={onChange} />
    </label>
  );
}
