import { useModelsStore } from '../../chat/models/modelsStore';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import { inferProviderIdentity, modelProviderIdentity } from '../../chat/models/providerIdentity';
import { displayNameForModelId } from '../../render/message/modelCard/modelIdentity';

/** The logo of a model's provider. Renders nothing if the provider is unknown. */
export function ConversationIndexModelBadge({ modelId }: { modelId: string | null }) {
  const model = useModelsStore((state) => (modelId ? state.getModelById(modelId) : undefined));
  const provider = (model && modelProviderIdentity(model)) ?? (modelId ? inferProviderIdentity(modelId) : undefined);
  if (!modelId || !provider) return null;
  return (
    <span role="img" aria-label={model?.displayName ?? displayNameForModelId(modelId)} className="qv-index-model-badge">
      <ProviderIcon provider={provider.id} size={14} />
    </span>
  );
}
