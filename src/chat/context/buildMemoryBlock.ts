/*
 * Formats memories as one prompt section: a header that says how to use them, then the global
 * group and the conversation's own group, with the facts listed under category labels.
 */
import type { Memory, MemoryCategory } from '../../foundation/records/memory';
import { MEMORY_CATEGORIES } from '../memories/memoryRecords';

const HEADER = `Remembered context:
The following is background memory about the user. Apply it only where it is genuinely relevant to the current request. If an item is not relevant, ignore it completely — do not mention it, reason about it, or let it steer the answer. Memory is background, never a substitute for the user's latest message. Do not cite or enumerate memory unless the user explicitly asks what you remember about them.`;

/**
 * The Record type makes a new category fail to compile until it has a label here.
 */
const CATEGORY_LABELS: Record<MemoryCategory, string> = {
  about_you: 'About you',
  work: 'Work & career',
  projects: 'Projects',
  tools: 'Tools & tech',
  interests: 'Interests',
  preferences: 'Preferences',
  relationships: 'Relationships',
  communication: 'Communication style',
};

/** Returns the prompt section with the memories, or an empty string if there are none. */
export function buildMemoryBlock(globalMemories: readonly Memory[], conversationMemories: readonly Memory[]): string {
  // An empty group yields an empty string and is filtered out, so no title stands without facts
  // below it.
  const groups = [
    memoryGroup('Global memory', globalMemories),
    memoryGroup('Conversation memory', conversationMemories),
  ].filter(Boolean);
  return groups.length === 0 ? '' : [HEADER, ...groups].join('\n\n');
}

function memoryGroup(title: string, memories: readonly Memory[]): string {
  if (memories.length === 0) return '';
  // The category list sets the order of the labels, and the input order holds within a category. A
  // single projects memory gives the title, then "Projects:", then its bullet.
  const lines = MEMORY_CATEGORIES.flatMap((category) => {
    const contents = memories.filter((it) => it.category === category).map((it) => `- ${it.content}`);
    return contents.length === 0 ? [] : [`${CATEGORY_LABELS[category]}:`, ...contents];
  });
  return [title, ...lines].join('\n');
}
