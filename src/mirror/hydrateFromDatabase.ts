import { useChatStore } from '../chat/chatStore';
import { useMemoryStore } from '../chat/memoryStore';
import { getDeviceInfo } from '../foundation/deviceInfo';
import type { Conversation } from '../foundation/records/conversation';
import { dbService } from '../persistence/dbService';
import { primeConversationFieldVersions } from './conversationFieldVersions';
import { LEARNING_PAUSED_SETTING } from './startPersistenceListeners';

/** Fills the chat and the memories from the account's local database. Never fails: without it the app starts empty. */
export async function hydrateFromDatabase(): Promise<void> {
  if (!dbService.isAvailable) {
    console.log('[db-sync] There is no local database; hydration is skipped.');
    return;
  }
  console.log('[db-sync] Hydrating from SQLite...');
  try {
    const [conversations, projects, memories, isLearningPaused] = await Promise.all([
      dbService.conversations.list(),
      dbService.projects.list(),
      dbService.memories.list(),
      dbService.settings.get(LEARNING_PAUSED_SETTING, false),
      getDeviceInfo(),
    ]);
    primeConversationFieldVersions(conversations);
    useChatStore.setState({
      ...(conversations.length > 0 && { conversations, conversationContextMap: collectSystemPrompts(conversations) }),
      ...(projects.length > 0 && { projects }),
    });
    useMemoryStore.getState().setMemories(memories);
    useMemoryStore.getState().setLearningPaused(isLearningPaused);
    console.log(
      `[db-sync] Hydration complete: ${conversations.length} conversations, ${projects.length} projects, ` +
        `${memories.length} memories.`,
    );
  } catch (error) {
    console.error('[db-sync] Hydration failed:', error);
  }
}

function collectSystemPrompts(conversations: readonly Conversation[]): Record<string, string> {
  const prompts = conversations.map(({ id, systemPrompt }) => [id, systemPrompt?.trim() ?? ''] as const);
  return Object.fromEntries(prompts.filter(([, prompt]) => prompt !== ''));
}
