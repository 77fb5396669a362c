import { useChatStore } from '../chat/chatStore';
import { useMemoryStore } from '../chat/memories/memoryStore';
import { getDeviceInfo } from '../foundation/device/deviceInfo';
import type { Conversation } from '../foundation/records/conversation';
import { dbService } from '../persistence/dbService';
import { primeConversationFieldVersions } from './conversationFieldVersions';
import { withRemoteConversationApply } from './remoteApply';
import { LEARNING_PAUSED_SETTING } from './startPersistenceListeners';

/** What the window can show at once. A long history follows while the user begins to read. */
const FIRST_CONVERSATIONS = 300;
const CONVERSATIONS_PER_STEP = 2_000;

/**
 * Fills the chat and the memories from the account's local database. Answers as soon as the newest conversations are
 * there; `isComplete` settles when all are. Fails when the conversations can't be read: an app without them would look as
 * if they were lost.
 */
export async function hydrateFromDatabase(): Promise<{ isComplete: Promise<void> }> {
  if (!dbService.isAvailable) {
    console.log('[db-sync] There is no local database; hydration is skipped.');
    return { isComplete: Promise.resolve() };
  }
  console.log('[db-sync] Hydrating from SQLite...');
  const conversations = await dbService.conversations.listPage(null, FIRST_CONVERSATIONS);
  addConversations(conversations);
  await Promise.all([getDeviceInfo(), hydrateProjects().catch(logFailure), hydrateMemories().catch(logFailure)]);
  const last = conversations.at(-1);
  const isWhole = !last || conversations.length < FIRST_CONVERSATIONS;
  return { isComplete: isWhole ? Promise.resolve() : hydrateOlderConversations(last).catch(logFailure) };
}

async function hydrateOlderConversations(newest: Conversation): Promise<void> {
  for (let last: Conversation | undefined = newest; last; ) {
    const conversations: Conversation[] = await dbService.conversations.listPage(last, CONVERSATIONS_PER_STEP);
    addConversations(conversations);
    last = conversations.length === CONVERSATIONS_PER_STEP ? conversations.at(-1) : undefined;
  }
  console.log(`[db-sync] Hydration complete: ${useChatStore.getState().conversations.length} conversations.`);
}

async function hydrateProjects(): Promise<void> {
  useChatStore.setState({ projects: await dbService.projects.list() });
}

async function hydrateMemories(): Promise<void> {
  const [memories, isLearningPaused] = await Promise.all([
    dbService.memories.list(),
    dbService.settings.get(LEARNING_PAUSED_SETTING, false),
  ]);
  useMemoryStore.getState().setMemories(memories);
  useMemoryStore.getState().setLearningPaused(isLearningPaused);
}

function addConversations(added: readonly Conversation[]): void {
  primeConversationFieldVersions(added);
  // The later ones arrive while changes are being written already, and are none.
  withRemoteConversationApply(() =>
    useChatStore.setState(({ conversations, conversationContextMap }) => {
      // One that the user has unpinned meanwhile comes again, in its new place.
      const shownIds = new Set(conversations.map(({ id }) => id));
      return {
        conversations: [...conversations, ...added.filter(({ id }) => !shownIds.has(id))],
        conversationContextMap: { ...collectSystemPrompts(added), ...conversationContextMap },
      };
    }),
  );
}

function collectSystemPrompts(conversations: readonly Conversation[]): Record<string, string> {
  const prompts = conversations.map(({ id, systemPrompt }) => [id, systemPrompt?.trim() ?? ''] as const);
  return Object.fromEntries(prompts.filter(([, prompt]) => prompt !== ''));
}

function logFailure(error: unknown): void {
  console.error('[db-sync] Hydration failed:', error);
}
