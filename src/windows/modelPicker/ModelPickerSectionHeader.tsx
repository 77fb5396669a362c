/*
 * Draws the heading above a group of models: a small icon, in `color` if given, and the label.
 */
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';

interface ModelPickerSectionHeaderProps {
  icon: AppIconName;
  color?: string;
  label: string;
}

export function ModelPickerSectionHeader({ icon, color, label }: ModelPickerSectionHeaderProps) {
  return (
    <div className="qv-menu-heading">
      <AppIcon name={icon} size={14} color={color} />
      {label}
    </div>
  );
}
