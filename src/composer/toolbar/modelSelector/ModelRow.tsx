/*
 * Draws one model as a menu button with its provider, name and optional badge, and passes the
 * model to the parent on a click. It keeps no state: the parent decides whether it is the current
 * one and supplies the hover props.
 */
import { ModelBadge } from '../../../chat/models/ModelBadge';
import { ProviderIcon } from '../../../chat/models/ProviderIcon';
import type { ModelDescriptor } from '../../../foundation/records/model';
import { AppIcon } from '../../../kit/icons/AppIcon';
import type { ModelRowHover } from './useModelDescriptionCard';

interface ModelRowProps {
  model: ModelDescriptor;
  isCurrent: boolean;
  hover: ModelRowHover;
  onChoose: (model: ModelDescriptor) => void;
}

export function ModelRow({ model, isCurrent, hover, onChoose }: ModelRowProps) {
  // A row that is not current gets `undefined`, which leaves the attribute out. The hover props
  // come last, so they would win over a prop of the same name above them.
  return (
    <button
      type="button"
      className="qv-menu-item"
      aria-current={isCurrent || undefined}
      onClick={() => onChoose(model)}
      {...hover}
    >
      <ProviderIcon provider={model.provider} size={16} />
      <span className="qv-truncate">{model.displayName}</span>
      {model.badge && <ModelBadge badge={model.badge} />}
      <span className="qv-model-menu-space" />
      {isCurrent && <AppIcon name="check" size={15} className="qv-menu-item-check" />}
    </button>
  );
}
