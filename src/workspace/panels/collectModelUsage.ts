import { isSameModel } from '../../chat/models/modelSelection';
import { findCommitteeBlock } from '../../foundation/messageParts/contentBlocks';
import type { Message } from '../../foundation/records/message';
import type { ModelDescriptor } from '../../foundation/records/model';
import type { TokenUsage } from '../../foundation/records/tokenUsage';
import { fallbackModelDisplayName, providerForModelId } from '../../render/message/modelCard/modelIdentity';

export interface ModelUsage {
  /** The same for all ids of a cloud model. */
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

/** Returns what each model has written in a conversation, in the order of their first replies. */
export function collectModelUsage(
  messages: readonly Pick<Message, 'role' | 'modelId' | 'meta' | 'contentBlocks'>[],
  catalog: readonly ModelDescriptor[],
  currentModelId: string,
): ModelUsage[] {
  const usages = new Map<string, ModelUsage>();
  for (const reply of messages.flatMap((message) => repliesOf(message, currentModelId))) {
    const modelId = usageKey(reply.modelId, catalog);
    const known = usages.get(modelId) ?? firstUse(reply, catalog);
    usages.set(modelId, {
      ...known,
      messageCount: known.messageCount + 1,
      promptTokens: known.promptTokens + (reply.usage?.promptTokens ?? 0),
      completionTokens: known.completionTokens + (reply.usage?.completionTokens ?? 0),
    });
  }
  return [...usages.values()];
}

/** Returns the entry of a model that hasn't written anything yet. */
export function unusedModel(modelId: string, catalog: readonly ModelDescriptor[]): ModelUsage {
  return firstUse({ modelId }, catalog);
}

/**
 * Returns an empty entry. The model's name and provider come from its reply, or else from the catalogue, or else from
 * its id.
 */
function firstUse(
  { modelId, provider, displayName }: Omit<CountedReply, 'usage'>,
  catalog: readonly ModelDescriptor[],
): ModelUsage {
  const key = usageKey(modelId, catalog);
  const entry = cloudEntry(modelId, catalog) ?? catalog.find(({ id }) => id === modelId);
  return {
    modelId: key,
    provider: provider ?? entry?.attributionProvider ?? entry?.provider ?? providerForModelId(key),
    displayName: displayName ?? entry?.displayName ?? fallbackModelDisplayName(key),
    messageCount: 0,
    promptTokens: 0,
    completionTokens: 0,
  };
}

function usageKey(modelId: string, catalog: readonly ModelDescriptor[]): string {
  const entry = cloudEntry(modelId, catalog);
  return entry ? (entry.cloudModelId ?? entry.attributionId ?? entry.id.replace(/^cloud-/, '')) : modelId;
}

function cloudEntry(modelId: string, catalog: readonly ModelDescriptor[]): ModelDescriptor | undefined {
  return catalog.find((model) => model.source === 'cloud' && isSameModel(modelId, model));
}

/** Returns the replies in one message. A committee message has several. */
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
