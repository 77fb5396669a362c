import { apiClient } from '../../foundation/apiClient';
import type { Memory } from '../../foundation/records/memory';
import { toCloudCategory } from './cloudCategories';
import { memoriesApi } from './memoriesApi';

type LearnedMemory = Pick<Memory, 'scopeType' | 'category' | 'content' | 'conversationId'>;

/** What the cloud doesn't take stays on this machine. Never fails. */
export async function pushAutoMemoriesToCloud(memories: readonly LearnedMemory[]): Promise<void> {
  const identity = apiClient.captureAccountIdentity();
  if (!identity) return;
  for (const { scopeType, category, content, conversationId } of memories) {
    if (!apiClient.isAccountIdentityCurrent(identity)) return;
    if (!content.trim()) continue;
    const reply = await memoriesApi.create(
      {
        content: content.trim(),
        category: toCloudCategory(category),
        conversation_id: scopeType === 'conversation' ? conversationId : null,
        source: 'auto',
      },
      { expectedAccountIdentity: identity },
    );
    if (!reply.success && apiClient.isAccountIdentityCurrent(identity)) {
      console.warn('[memory] cloud push failed (kept local)', reply.error);
    }
  }
}
