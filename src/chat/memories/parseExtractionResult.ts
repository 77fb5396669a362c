/*
 * Turns a model's reply into two lists of memories. The text from the first to the last brace is
 * parsed, then each list is checked and freed of duplicates on its own, so a memory may still
 * occur once in both. An unusable item is dropped alone, whereas text that can't be parsed makes
 * the whole result null.
 */
import { fieldsOf } from '../../../common/jsonObject';
import type { MemoryCategory } from '../../foundation/records/memory';
import { cleanExtractedMemoryContent } from './cleanExtractedMemoryContent';
import { MEMORY_CATEGORIES, normalizeMemoryContent } from './memoryRecords';

export interface ExtractedItem {
  existingId: string | null;
  category: MemoryCategory;
  content: string;
}

export interface ExtractionResult {
  global: ExtractedItem[];
  conversation: ExtractedItem[];
}

/** Returns the usable memories in a model's reply without duplicates, or null if there is no JSON object. */
export function parseExtractionResult(answer: string): ExtractionResult | null {
  // Models may write something around the object, such as a code fence or a greeting.
  const json = answer.slice(answer.indexOf('{'), answer.lastIndexOf('}') + 1);
  // Without braces, the slice is slice(-1, 0) and thus empty. JSON.parse throws on that, so this
  // case also ends in null.
  try {
    const { global, conversation } = JSON.parse(json) as Record<string, unknown>;
    return { global: readItems(global), conversation: readItems(conversation) };
  } catch {
    return null;
  }
}

function readItems(list: unknown): ExtractedItem[] {
  const items = Array.isArray(list) ? list.map(readItem).filter((item) => item !== null) : [];
  const byMeaning = new Map<string, ExtractedItem>();
  for (const item of items) {
    // The category is part of the key, so equal text in two categories stays. Among equal items
    // the first one wins, with its existingId.
    const meaning = `${item.category}\0${normalizeMemoryContent(item.content)}`;
    if (!byMeaning.has(meaning)) byMeaning.set(meaning, item);
  }
  return [...byMeaning.values()];
}

function readItem(value: unknown): ExtractedItem | null {
  const { existingId, category, content } = fieldsOf(value);
  const knownCategory = MEMORY_CATEGORIES.find((it) => it === category);
  const cleaned = typeof content === 'string' ? cleanExtractedMemoryContent(content) : null;
  if (!knownCategory || !cleaned) return null;
  return { existingId: typeof existingId === 'string' ? existingId : null, category: knownCategory, content: cleaned };
}
