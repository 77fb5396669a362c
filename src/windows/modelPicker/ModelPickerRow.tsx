/*
 * Draws one model as a menu button and marks the current one with a check. It keeps no state: a
 * click only sends the model's id to the host, and the check moves once the parent passes another
 * `isCurrent`.
 */
import { ModelBadge } from '../../chat/models/ModelBadge';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import type { ModelDescriptor } from '../../foundation/records/model';
import { AppIcon } from '../../kit/icons/AppIcon';
import type { ModelRowHover } from './useModelTooltip';

interface ModelPickerRowProps {
  model: ModelDescriptor;
  isCurrent: boolean;
  /**
   * Spread onto the button, so a row without it simply has no tooltip handlers.
   */
  hover?: ModelRowHover;
}

export function ModelPickerRow({ model, isCurrent, hover }: ModelPickerRowProps) {
  return (
    <button
      type="button"
      className="qv-menu-item"
      aria-current={isCurrent || undefined}
      onClick={() => window.desktopBridge?.invoke('model-dropdown:select', model.id)}
      {...hover}
    >
      <ProviderIcon provider={model.provider} size={18} />
      <span className="qv-menu-item-label">{model.displayName}</span>
      {model.badge && <ModelBadge badge={model.badge} />}
      {isCurrent && <AppIcon name="check" size={14} strokeWidth={2.2} className="qv-menu-item-check" />}
    </button>
  );
}
