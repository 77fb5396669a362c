/*
 * Holds the memories about the user and the progress of their extraction in one Zustand store.
 * Extracted items pass through applyExtractedMemory, which looks for a known memory by id and then
 * by content, and either refreshes it or adds a new one. Additions and edits go through
 * setMemories, which keeps the list sorted. For the counters to work, an extraction has to be
 * marked as started before its items are applied and as finished afterwards. Memories are replaced
 * by changed copies rather than modified, so that subscribers notice the change.
 */
import { create } from 'zustand';
import { cloudNow } from '../../foundation/api/cloudClock';
import { nowIso } from '../../foundation/ids';
import type { Memory, MemoryCategory } from '../../foundation/records/memory';
import {
  addRelatedConversation,
  createMemoryId,
  emptyMemoryCategories,
  normalizeMemoryContent,
  sortMemoriesNewestFirst,
} from './memoryRecords';

/**
 * One state exists per conversation and describes its latest extraction. The counts remain after
 * it has finished, until the next one starts.
 */
export interface ExtractionState {
  status: 'idle' | 'extracting' | 'error';
  error: string | null;
  updatedAt: string;
  /** How many memories the current extraction has stored, and how many of them are global. */
  savedCount: number;
  globalSavedCount: number;
  /** The user message whose turn started the extraction. */
  sourceMessageId: string | null;
}

/**
 * For a memory of one conversation, conversationId says where it belongs. sourceConversationId
 * says where it was learned, which a global memory can have as well.
 */
interface NewMemoryOptions {
  scopeType?: Memory['scopeType'];
  projectId?: string | null;
  conversationId?: string | null;
  sourceConversationId?: string | null;
  relatedConversationId?: string | null;
}

export interface ExtractedMemory {
  /**
   * Comes from the model and may be an id that doesn't exist.
   */
  existingId: string | null;
  scopeType: Memory['scopeType'];
  category: MemoryCategory;
  content: string;
  /** The conversation from which the memory was extracted. */
  conversationId: string;
  projectId: string | null;
}

interface MemoryState {
  /** Most recently changed first. */
  memories: Memory[];
  /** If true, no new memories are extracted, but the existing ones are still used. */
  learningPaused: boolean;
  /**
   * The keys are conversation ids. A conversation without any extraction so far has no entry.
   */
  extractionStateMap: Record<string, ExtractionState>;

  setMemories(memories: Memory[]): void;
  /** Returns the id of the new memory, or null if the content is blank. */
  addMemory(
    category: MemoryCategory,
    content: string,
    source?: Memory['source'],
    options?: NewMemoryOptions,
  ): string | null;
  updateMemory(id: string, content: string): void;
  deleteMemory(id: string): void;
  /** Stores an extracted memory, or updates the existing one with this id or content. Returns its id. */
  applyExtractedMemory(extracted: ExtractedMemory): string | null;
  setLearningPaused(isPaused: boolean): void;
  toggleLearning(): void;
  markExtractionStarted(conversationId: string, sourceMessageId?: string): void;
  markExtractionFinished(conversationId: string): void;
  markExtractionError(conversationId: string, message: string): void;
  getGlobalMemories(): Memory[];
  getConversationMemories(conversationId: string | null): Memory[];
  memoriesByCategory(options?: {
    scopeType?: Memory['scopeType'];
    conversationId?: string | null;
  }): Record<MemoryCategory, Memory[]>;
}

/** Short facts about the user that are included in later prompts. */
export const useMemoryStore = create<MemoryState>()((set, get) => {
  // Replaces the whole state of the conversation. Fields that aren't passed go back to their
  // defaults, so a caller that wants to keep the counts has to pass the previous state along.
  function markExtraction(conversationId: string, changes: Partial<ExtractionState>) {
    const extraction = { ...NO_EXTRACTION, ...changes, updatedAt: nowIso() };
    set((state) => ({ extractionStateMap: { ...state.extractionStateMap, [conversationId]: extraction } }));
  }

  return {
    memories: [],
    learningPaused: false,
    extractionStateMap: {},

    // Sorts a copy, so the array that is passed in stays as it is.
    setMemories: (memories) => set({ memories: sortMemoriesNewestFirst(memories) }),

    addMemory(category, content, source = 'auto', options = {}) {
      if (!content.trim()) return null;
      const memory = createMemoryItem(category, content.trim(), source, options);
      get().setMemories([...get().memories, memory]);
      return memory.id;
    },

    updateMemory(id, content) {
      if (!content.trim()) return;
      // The new time also moves the memory to the front of the list, unless another one has a
      // later time.
      const change = (memory: Memory) => ({ ...memory, content: content.trim(), updatedAt: timeAfter(memory) });
      // If no memory has this id, the contents stay the same.
      get().setMemories(get().memories.map((it) => (it.id === id ? change(it) : it)));
    },

    // Removing an item can't disturb the order, so the list isn't sorted again.
    deleteMemory: (id) => set((state) => ({ memories: state.memories.filter((it) => it.id !== id) })),

    applyExtractedMemory(extracted) {
      const content = extracted.content.trim();
      if (!content) return null;
      const { memories, extractionStateMap, setMemories } = get();
      const known = findKnownMemory(memories, extracted);
      // A known memory keeps its id and its creation time, so references to it stay valid.
      const memory = known ? refreshMemory(known, extracted) : newExtractedMemory(extracted);
      // Compares by identity, which works because the known memory was taken from this same array.
      setMemories(known ? memories.map((it) => (it === known ? memory : it)) : [...memories, memory]);

      // Without a started extraction there is nothing to count, but the memory is stored all the
      // same. An update counts like an addition, so two items that refresh one memory raise
      // savedCount by 2.
      const extraction = extractionStateMap[extracted.conversationId];
      if (extraction) {
        markExtraction(extracted.conversationId, {
          ...extraction,
          savedCount: extraction.savedCount + 1,
          globalSavedCount: extraction.globalSavedCount + (extracted.scopeType === 'global' ? 1 : 0),
        });
      }
      return memory.id;
    },

    setLearningPaused: (learningPaused) => set({ learningPaused }),
    toggleLearning: () => set((state) => ({ learningPaused: !state.learningPaused })),

    // Passes no counts, so those of the previous extraction go back to 0.
    markExtractionStarted: (conversationId, sourceMessageId) =>
      markExtraction(conversationId, { status: 'extracting', sourceMessageId: sourceMessageId ?? null }),

    // Carries over the counts and the source message, so that the result can still be shown
    // afterwards.
    markExtractionFinished: (conversationId) =>
      markExtraction(conversationId, { ...get().extractionStateMap[conversationId], status: 'idle', error: null }),

    // Unlike a normal end, an error resets the counts and the source message.
    markExtractionError: (conversationId, error) => markExtraction(conversationId, { status: 'error', error }),

    getGlobalMemories: () => get().memories.filter((it) => it.scopeType === 'global'),

    // Null stands for no conversation and gives an empty list.
    getConversationMemories: (conversationId) =>
      conversationId === null ? [] : get().memories.filter((it) => belongsToConversation(it, conversationId)),

    // Without options, this groups the global memories. The conversationId matters just for the
    // conversation scope, where leaving it out gives empty groups. Each group keeps the order of
    // the store.
    memoriesByCategory({ scopeType = 'global', conversationId = null } = {}) {
      const { getGlobalMemories, getConversationMemories } = get();
      const byCategory = emptyMemoryCategories();
      const memories = scopeType === 'global' ? getGlobalMemories() : getConversationMemories(conversationId);
      for (const memory of memories) byCategory[memory.category].push(memory);
      return byCategory;
    },
  };
});

/**
 * Declared after the store, which is fine because it is read when an extraction is marked, not
 * while the store is being created.
 */
const NO_EXTRACTION: Omit<ExtractionState, 'updatedAt'> = {
  status: 'idle',
  error: null,
  savedCount: 0,
  globalSavedCount: 0,
  sourceMessageId: null,
};

/**
 * Expects content that is already trimmed and not blank, as it does no check of its own.
 */
export function createMemoryItem(
  category: MemoryCategory,
  content: string,
  source: Memory['source'],
  options: NewMemoryOptions = {},
): Memory {
  const { scopeType = 'global', sourceConversationId = null } = options;
  // A memory of a conversation is related to the one it was learned in, even if the caller doesn't
  // say so. A global memory gets a related conversation just when one is passed.
  const related = options.relatedConversationId ?? (scopeType === 'conversation' ? sourceConversationId : null);
  // Takes the time from the cloud's clock, since these times are compared with those of cloud
  // rows. Using one value for both fields marks the memory as unchanged since its creation.
  const now = nowIso(cloudNow());
  return {
    id: createMemoryId(),
    scopeType,
    category,
    content,
    source,
    projectId: options.projectId ?? null,
    conversationId: options.conversationId ?? null,
    sourceConversationId,
    relatedConversationIds: related ? [related] : [],
    conversationCount: related ? 1 : 0,
    createdAt: now,
    updatedAt: now,
  };
}

/**
 * Checks the scope too, so that a global memory never counts as part of a conversation.
 */
function belongsToConversation(memory: Memory, conversationId: string): boolean {
  return memory.scopeType === 'conversation' && memory.conversationId === conversationId;
}

/** Returns the conversation to which the memory belongs, or null for a global one. */
function owningConversation({ scopeType, conversationId }: ExtractedMemory): string | null {
  return scopeType === 'conversation' ? conversationId : null;
}

/**
 * An id counts in any scope, while equal content counts just within the same scope and
 * conversation. "Uses Vue" as a global memory and as one of a conversation therefore remain two
 * memories.
 */
function findKnownMemory(memories: Memory[], extracted: ExtractedMemory): Memory | undefined {
  // Models sometimes make up ids, so the content is compared, too.
  const named = memories.find((it) => it.id === extracted.existingId);
  if (named) return named;
  const owner = owningConversation(extracted);
  const content = normalizeMemoryContent(extracted.content);
  return memories.find(
    (it) =>
      it.scopeType === extracted.scopeType &&
      it.conversationId === owner &&
      normalizeMemoryContent(it.content) === content,
  );
}

/**
 * The known memory's scope wins over the extracted one, so a global memory stays global even if
 * the model lists it under the conversation. Its source stays too, which keeps typed text
 * protected in later extractions.
 */
function refreshMemory(known: Memory, extracted: ExtractedMemory): Memory {
  return {
    ...known,
    category: extracted.category,
    // Text that the user typed is never changed.
    content: known.source === 'manual' ? known.content : extracted.content.trim(),
    projectId: extracted.projectId ?? known.projectId,
    conversationId: known.scopeType === 'conversation' ? extracted.conversationId : null,
    sourceConversationId: known.sourceConversationId ?? extracted.conversationId,
    updatedAt: timeAfter(known),
    ...addRelatedConversation(known, extracted.conversationId),
  };
}

/**
 * Returns the current time, but always later than the memory's last change. Otherwise the cloud's older text could
 * replace the new one.
 */
function timeAfter({ updatedAt }: Memory): string {
  // If the last change was at 500 ms and the clock says 200 ms of the same second, the result is
  // 501 ms. A time that can't be parsed counts as 0, so the clock decides.
  return nowIso(Math.max(cloudNow(), (Date.parse(updatedAt) || 0) + 1));
}

/**
 * A global memory gets no owner but still records the conversation it came from, so its
 * conversationCount starts at 1.
 */
function newExtractedMemory(extracted: ExtractedMemory): Memory {
  return createMemoryItem(extracted.category, extracted.content.trim(), 'auto', {
    scopeType: extracted.scopeType,
    projectId: extracted.projectId,
    conversationId: owningConversation(extracted),
    sourceConversationId: extracted.conversationId,
    relatedConversationId: extracted.conversationId,
  });
}
