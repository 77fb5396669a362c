import { useChatStore } from '../chat/chatStore';
import { cloudNow } from '../foundation/api/cloudClock';
import { isLeftToCloud } from '../mirror/messageSyncLog';
import { LONGEST_REPLY_MS } from './keptReplies';
import { repairTranscript } from './repairTranscript';

let askedAt = 0;

/**
 * Loads the whole text of a reply that was cut off at the end of the open chat, as soon as the cloud has it. Call this
 * every few seconds. The change may already have been pulled, and ignored because the reply was still streaming here.
 */
export function fetchAwaitedReply(): void {
  const { selectedConversationId: id, messagesMap } = useChatStore.getState();
  const reply = id ? messagesMap[id]?.at(-1) : undefined;
  if (!id || !reply || !isLeftToCloud(reply)) return;
  const now = cloudNow();
  const ageMs = now - Date.parse(reply.createdAt);
  // Exponential backoff: waits half as long as the reply has taken so far.
  if (ageMs > LONGEST_REPLY_MS || now - askedAt < ageMs / 2) return;
  askedAt = now;
  void repairTranscript(id, true);
}
