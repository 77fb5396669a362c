import { MODEL_CATALOG } from '../src/chat/models/modelCatalog';

/** Returns the app's own cloud models as the server would list them, so that the model picker is complete. */
export function listModels() {
  return MODEL_CATALOG.filter((model) => model.source === 'cloud').map((model) => ({
    id: model.cloudModelId ?? model.id.replace(/^cloud-/, ''),
    display_name: model.displayName,
    provider: model.provider,
    kind: model.modelKind,
    default_enabled: model.defaultEnabled ?? true,
    context_window: model.maxTokens,
    max_output_tokens: model.maxOutputTokens,
    supports_vision: model.supportsVision,
    supports_web_search: model.supportsNativeWebSearch,
    reasoning: model.thinkingMode && {
      mode: model.thinkingMode,
      levels: model.reasoningLevels,
      default_level: model.defaultReasoningEffort,
    },
  }));
}
