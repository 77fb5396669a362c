import { isSameModel } from '../../chat/models/modelSelection';
import { findCommitteeBlock } from '../../foundation/contentBlocks';
import type { Message } from '../../foundation/records/message';
import type { ModelDescriptor } from '../../foundation/records/model';
import type { TokenUsage } from '../../foundation/records/tokenUsage';
import { displayNameForModelId, providerForModelId } from '../../render/message/modelCard/modelIdentity';

export interface ModelUsage {
  /** The same for all ids that a cloud model goes by. */
  modelId: string;
  provider: string;
  displayName: string;
  messageCount: number;
  promptTokens: number;
  completionTokens: number;
}

interface CountedReply {
  modelId: string;
  provider?: string | null;
  displayName?: string | null;
  usage: Pick<TokenUsage, 'promptTokens' | 'completionTokens'> | null;
}

/** What each model has written in a conversation, in the order in which they joined it. */
export function collectModelUsage(
  messages: readonly Pick<Message, 'role' | 'modelId' | 'meta' | 'contentBlocks'>[],
  catalog: readonly ModelDescriptor[],
  currentModelId: string,
): ModelUsage[] {
  const usages = new Map<string, ModelUsage>();
  for (const reply of messages.flatMap((message) => repliesOf(message, currentModelId))) {
    const identity = identifyModel(reply.modelId, catalog);
    const { modelId } = identity;
    const known = usages.get(modelId);
    usages.set(modelId, {
      modelId,
      provider: known?.provider ?? reply.provider ?? identity.provider,
      displayName: known?.displayName ?? reply.displayName ?? identity.displayName,
      messageCount: (known?.messageCount ?? 0) + 1,
      promptTokens: (known?.promptTokens ?? 0) + (reply.usage?.promptTokens ?? 0),
      completionTokens: (known?.completionTokens ?? 0) + (reply.usage?.completionTokens ?? 0),
    });
  }
  return [...usages.values()];
}

/** A model that has written nothing yet. */
export function unusedModel(modelId: string, catalog: readonly ModelDescriptor[]): ModelUsage {
  return { ...identifyModel(modelId, catalog), messageCount: 0, promptTokens: 0, completionTokens: 0 };
}

function identifyModel(modelId: string, catalog: readonly ModelDescriptor[]) {
  const entry = catalog.find((model) => model.source === 'cloud' && isSameModel(modelId, model));
  const key = entry ? (entry.cloudModelId ?? entry.attributionId ?? entry.id.replace(/^cloud-/, '')) : modelId;
  return {
    modelId: key,
    provider: entry?.attributionProvider ?? entry?.provider ?? providerForModelId(key),
    displayName: entry?.displayName ?? displayNameForModelId(key),
  };
}

/** Several models may have answered in one message. */
function repliesOf(
  { role, modelId, meta, contentBlocks }: Pick<Message, 'role' | 'modelId' | 'meta' | 'contentBlocks'>,
  currentModelId: string,
): CountedReply[] {
  if (role !== 'assistant') return [];
  const committee = findCommitteeBlock(contentBlocks);
  if (!committee) return [{ modelId: modelId ?? currentModelId, usage: meta }];
  const { summarizerModelId, summarizerProvider, summarizerDisplayName, usage } = committee.summary;
  return [
    ...committee.responses.map((response) => ({ ...response, displayName: response.modelDisplayName })),
    ...(summarizerModelId
      ? [{ modelId: summarizerModelId, provider: summarizerProvider, displayName: summarizerDisplayName, usage }]
      : []),
  ];
}
