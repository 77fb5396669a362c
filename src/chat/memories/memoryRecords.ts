import type { Memory, MemoryCategory } from '../../foundation/records/memory';
import { compareTexts } from '../../foundation/text/compareTexts';

/** In display order. */
export const MEMORY_CATEGORIES: readonly MemoryCategory[] = [
  'about_you',
  'work',
  'projects',
  'tools',
  'interests',
  'preferences',
  'relationships',
  'communication',
];

const LOCAL_ID_PREFIX = 'mem_';

/** Returns the content in a form that is equal for memories that say the same. */
export function normalizeMemoryContent(content: string): string {
  return content
    .trim()
    .toLowerCase()
    .replace(/["'“”]/g, '')
    .replace(/\s+/g, ' ');
}

/** Whether the memory was created on this device and has no id from the cloud yet. */
export function isLocalMemoryId(id: string): boolean {
  return id.startsWith(LOCAL_ID_PREFIX);
}

export function createMemoryId(): string {
  return `${LOCAL_ID_PREFIX}${Date.now()}_${Math.random().toString(36).slice(2, 8)}`;
}

/** Whether the candidate is another automatic memory with the same content and scope that isn't in the cloud yet. */
export function isDuplicateAutoMemory(candidate: Memory, reference: Memory): boolean {
  return (
    candidate.id !== reference.id &&
    isLocalMemoryId(candidate.id) &&
    candidate.source === 'auto' &&
    candidate.scopeType === reference.scopeType &&
    (candidate.conversationId ?? null) === (reference.conversationId ?? null) &&
    normalizeMemoryContent(candidate.content) === normalizeMemoryContent(reference.content)
  );
}

export function sortMemoriesNewestFirst(memories: readonly Memory[]): Memory[] {
  return [...memories].sort((a, b) => compareTexts(b.updatedAt, a.updatedAt) || compareTexts(b.createdAt, a.createdAt));
}

export function emptyMemoryCategories(): Record<MemoryCategory, Memory[]> {
  return {
    about_you: [],
    work: [],
    projects: [],
    tools: [],
    interests: [],
    preferences: [],
    relationships: [],
    communication: [],
  };
}

export function addRelatedConversation(
  memory: Pick<Memory, 'relatedConversationIds'>,
  conversationId: string,
): Pick<Memory, 'relatedConversationIds' | 'conversationCount'> {
  const known = memory.relatedConversationIds;
  const relatedConversationIds = known.includes(conversationId) ? known : [...known, conversationId];
  return { relatedConversationIds, conversationCount: relatedConversationIds.length };
}
