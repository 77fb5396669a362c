import { deleteReplyDrafts, readReplyDrafts } from '../chat/turn/replyDrafts';
import { failureReason } from '../chat/turn/turnErrorText';
import type { Message } from '../foundation/records/message';
import { dbService } from '../persistence/dbService';
import { buildMessageSyncLogEntry } from './messageSyncLog';
import { IS_DELETED } from './persistMessages';

/**
 * After a crash, stores the replies that were being written, as if the app had quit. Call this before the sync starts,
 * so that it finds them if another device has deleted them. `history` resolves once all conversations are in the store.
 */
export async function storeInterruptedReplies(history: Promise<void>): Promise<void> {
  const replies = await readReplyDrafts();
  // Their conversations decide whether they are also queued for the cloud.
  if (replies.length > 0) await history;
  await Promise.all(replies.map(storeReply));
  await deleteReplyDrafts();
}

async function storeReply(reply: Message): Promise<void> {
  const stored = await dbService.messages.getById(reply.id);
  // Its whole text may have been stored just before the crash.
  if (stored && failureReason(stored) === null) return;
  const write = dbService.messages.persistLocalCreate(reply, buildMessageSyncLogEntry(reply, 'INSERT'));
  await write.catch((error: Error) => {
    if (!IS_DELETED.test(error.message)) throw error;
  });
}
