import type { SyncLogInput } from '../../common/bridge/bridgeTypes';
import type { Conversation } from '../foundation/records/conversation';
import type { Message } from '../foundation/records/message';
import { dbService, type PulledRecords } from '../persistence/dbService';

/** Limits the size of one request to the host. */
const MAX_CHARS = 1_000_000;

export type PulledWrites = ReturnType<typeof createPulledWrites>;

/**
 * Unit of work: stores all records that `apply` adds in one transaction, because each transaction writes some 40 KB to
 * the disk, no matter how small the record is. Rejects if one of them can't be stored.
 */
export async function storeTogether(apply: (writes: PulledWrites) => Promise<void>): Promise<void> {
  const writes = createPulledWrites();
  await apply(writes);
  await writes.flush();
}

function createPulledWrites() {
  let records: PulledRecords = { conversations: [], messages: [] };
  let callbacks: (() => void)[] = [];
  let charCount = 0;

  async function flush(): Promise<void> {
    if (records.conversations.length + records.messages.length === 0) return;
    const collected = records;
    const onStored = callbacks;
    records = { conversations: [], messages: [] };
    callbacks = [];
    charCount = 0;
    await dbService.storePulled(collected);
    for (const callback of onStored) callback();
  }

  return {
    /** Stores what has been added so far. Call this before reading data that may be part of it. */
    flush,

    addConversation(conversation: Conversation, syncLog: SyncLogInput | null = null): void {
      records.conversations.push({ conversation, syncLog });
    },

    async addMessage(message: Message, keepsLocalFiles: boolean, onStored: () => void): Promise<void> {
      records.messages.push({ message, keepsLocalFiles });
      callbacks.push(onStored);
      charCount += message.content.length;
      if (charCount > MAX_CHARS) await flush();
    },
  };
}
