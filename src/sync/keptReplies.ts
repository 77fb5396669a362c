import { cloudNow } from '../foundation/api/cloudClock';
import { dbService } from '../persistence/dbService';

/** Longer than a model thinks and writes. What the cloud has not finished by then it never will. */
export const LONGEST_REPLY_MS = 600_000;

const keptAtKey = (messageId: string) => `replyKeptAt:${messageId}`;

/**
 * Notes that the user has stopped a new answer before it said anything, and so kept the earlier one; or that another is
 * wanted after all. The cloud doesn't hear of a stop, and may store later what it went on writing.
 */
export async function noteKeptReply(messageId: string, isKept: boolean): Promise<void> {
  try {
    if (isKept) await dbService.settings.set(keptAtKey(messageId), cloudNow());
    else await dbService.settings.delete(keptAtKey(messageId));
  } catch (error) {
    console.error(`[cloud-sync] Could not note which answer of ${messageId} is kept:`, error);
  }
}

/** Whether the cloud has stored at that time an answer that the user had stopped. */
export async function isStoppedAnswer(messageId: string, storedAt: string): Promise<boolean> {
  const keptAt = await dbService.settings.get(keptAtKey(messageId), 0);
  return Date.parse(storedAt) < keptAt + LONGEST_REPLY_MS;
}
