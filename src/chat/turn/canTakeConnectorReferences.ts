import type { ConnectorReference } from '../../foundation/records/connectorReference';
import type { ModelDescriptor } from '../../foundation/records/model';
import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';

/** Only cloud models can use connected apps. Shows a toast if the model can't use the references. */
export function canTakeConnectorReferences(model: ModelDescriptor, references: readonly ConnectorReference[]): boolean {
  const isCloudChatModel = model.source === 'cloud' && model.modelKind !== 'image';
  if (references.length === 0 || isCloudChatModel) return true;
  showToast(t('connectors.reference.unavailable_mode'), 'error');
  return false;
}
