import { useChatStore } from '../chat/chatStore';
import { isDeletedSince } from '../chat/deletions';
import { compareMessages } from '../foundation/messageParts/compareMessages';
import type { Message } from '../foundation/records/message';
import { dbService } from '../persistence/dbService';
import { loadFiles } from './loadFiles';
import { isLeftToCloud } from './messageSyncLog';
import { markMessagesPersisted } from './persistMessages';

type TranscriptRepair = (conversationId: string, isIncomplete: boolean) => Promise<boolean>;

/** Until the sync has started, there is nobody to ask for what is missing here. */
let repairTranscript: TranscriptRepair = async () => false;

/**
 * The sync hands in what compares a conversation's messages with the cloud's. It must never fail, and gives false when the
 * cloud did not answer.
 */
export function provideTranscriptRepair(repair: TranscriptRepair): void {
  repairTranscript = repair;
}

const runningLoads = new Map<string, Promise<void>>();

/** Single flight, for each conversation: puts its messages into the chat store. All who ask share one load. */
export function loadMessagesForConversation(conversationId: string): Promise<void> {
  const running = runningLoads.get(conversationId);
  if (running) return running;
  const load = loadMessages(conversationId).finally(() => runningLoads.delete(conversationId));
  runningLoads.set(conversationId, load);
  return load;
}

/** Whether something of the conversation is still on its way into the store, such as a large file. */
export function isLoadingConversation(conversationId: string): boolean {
  return runningLoads.has(conversationId);
}

async function loadMessages(conversationId: string): Promise<void> {
  if (!dbService.isAvailable) return;
  const { conversations, messagesMap } = useChatStore.getState();
  const expectedCount = conversations.find((it) => it.id === conversationId)?.messageCount ?? 0;
  const held = messagesMap[conversationId];
  if (held && held.length >= expectedCount) void repairTranscript(conversationId, lacksReply(held));
  else await readMessages(conversationId, expectedCount);
  await loadFiles(useChatStore.getState().messagesMap[conversationId] ?? []).catch((error: unknown) => {
    console.error(`[db-sync] Failed to load the files of ${conversationId}:`, error);
  });
}

async function readMessages(conversationId: string, expectedCount: number): Promise<void> {
  let askedAt = performance.now();
  let stored = await dbService.messages.listByConversation(conversationId);
  const repair = repairTranscript(conversationId, stored.length !== expectedCount || lacksReply(stored));
  if (stored.length === 0 && expectedCount > 0) {
    // This device knows the conversation only from the cloud, so there is nothing to show before it answers.
    const isAnswered = await repair;
    askedAt = performance.now();
    stored = await dbService.messages.listByConversation(conversationId);
    // An empty conversation would look as if all that was said there were lost.
    if (stored.length === 0 && !isAnswered) throw new Error('The cloud has not sent the messages');
  }
  stored = stored.filter(({ id }) => !isDeletedSince(id, askedAt));
  markMessagesPersisted(stored);
  useChatStore.setState((state) => {
    const isWanted = state.conversations.some((it) => it.id === conversationId);
    if (!isWanted) return state;
    const messages = mergeMessages(stored, state.messagesMap[conversationId] ?? []);
    return { messagesMap: { ...state.messagesMap, [conversationId]: messages } };
  });
}

/** The cloud finishes a reply that streamed when the app ended or the connection broke, and then has more than is here. */
function lacksReply(messages: readonly Message[]): boolean {
  return messages.at(-1)?.role === 'user' || messages.some(isLeftToCloud);
}

/** The store may hold what the database lacks or has in an older version: what was just sent, and a reply that streams. */
export function mergeMessages(stored: Message[], held: readonly Message[]): Message[] {
  if (held.length === 0) return stored;
  const heldById = new Map(held.map((message) => [message.id, message]));
  const merged = stored.map((message) => heldById.get(message.id) ?? message);
  for (const { id } of stored) heldById.delete(id);
  return [...merged, ...heldById.values()].sort(compareMessages);
}
