import { providerUiDisplayName } from '../../../chat/models/providerIdentity';
import { useLocale } from '../../../i18n/localeStore';
import { useAppAreaStore } from '../../../places/appAreaStore';
import type { AgentProvenance } from '../../wire/agentProvenance';
import { useModelName } from './agentModels';
import './AgentMessage.css';

/** Shown beside an Agent's name: the model and the version that wrote the message. A click opens the Agent's page. */
export function AgentSource({ provenance }: { provenance: AgentProvenance }) {
  const { t } = useLocale();
  const { model_provider: provider, model_id: modelId, version_number: version, definition_id: agentId } = provenance;
  const model = useModelName(modelId);
  return (
    <button
      type="button"
      className="qv-agent-source"
      aria-label={t('messages.agent.provenance_detail', { provider: providerUiDisplayName(provider), model, version })}
      onClick={() => useAppAreaStore.getState().openMessages({ kind: 'agent', agentId })}
    >
      {t('messages.agent.provenance', { model, version })}
    </button>
  );
}
