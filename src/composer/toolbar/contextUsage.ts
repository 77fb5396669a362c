import { useShallow } from 'zustand/react/shallow';
import { useChatStore } from '../../chat/chatStore';
import { isSameModel } from '../../chat/models/modelSelection';
import { useModelsStore } from '../../chat/models/modelsStore';
import { useCommitteeStore } from '../../committee/committeeStore';
import { findCommitteeBlock } from '../../foundation/messageParts/contentBlocks';
import type { CommitteeBlock } from '../../foundation/records/contentBlock';
import type { Message } from '../../foundation/records/message';
import type { ModelDescriptor } from '../../foundation/records/model';

export interface ContextUsage {
  tokens: number;
  /** The model's window, in tokens. */
  capacity: number;
  modelName: string;
  /**
   * The number of models in the committee, of which this is the one with the fullest window. Null for a single model.
   */
  panelSize: number | null;
}

/** Returns how much of the context window the open conversation already fills. */
export function useContextUsage(): ContextUsage | null {
  const isCommittee = useCommitteeStore((state) => state.isCommitteeMode);
  const selectedModelIds = useCommitteeStore((state) => state.selectedModelIds);
  const catalog = useModelsStore((state) => state.catalog);
  return useChatStore(
    useShallow((state) => {
      const panel = isCommittee ? catalog.filter(({ id }) => selectedModelIds.includes(id)) : null;
      return contextUsage(state.currentMessages(), state.currentModel, panel);
    }),
  );
}

/**
 * Reads the counts of the latest reply. Returns null if it has none, or if another model gave it, because models count
 * differently.
 */
export function contextUsage(
  messages: readonly Message[],
  model: ModelDescriptor,
  panel: readonly ModelDescriptor[] | null,
): ContextUsage | null {
  const reply = messages.findLast(({ role }) => role === 'assistant');
  const committee = findCommitteeBlock(reply?.contentBlocks);
  if (panel) return committee ? panelUsage(committee, panel) : null;
  if (!reply?.meta || committee || (reply.modelId && !isSameModel(reply.modelId, model))) return null;
  return usageOf(model, reply.meta, null);
}

/** Returns null unless every model of the panel has counts. */
function panelUsage({ responses }: CommitteeBlock, panel: readonly ModelDescriptor[]): ContextUsage | null {
  const usages = panel.map((model) => {
    const usage = responses.find(({ modelId }) => modelId === model.id)?.usage;
    return usage ? usageOf(model, usage, panel.length) : null;
  });
  if (usages.includes(null)) return null;
  const share = ({ tokens, capacity }: ContextUsage) => tokens / capacity;
  return (usages as ContextUsage[]).reduce<ContextUsage | null>(
    (fullest, usage) => (fullest && share(fullest) >= share(usage) ? fullest : usage),
    null,
  );
}

function usageOf(
  { displayName, maxTokens }: ModelDescriptor,
  { promptTokens, completionTokens }: { promptTokens: number; completionTokens: number },
  panelSize: number | null,
): ContextUsage | null {
  const tokens = promptTokens + completionTokens;
  return tokens > 0 && maxTokens > 0 ? { tokens, capacity: maxTokens, modelName: displayName, panelSize } : null;
}
