import { useChatStore } from '../chat/chatStore';
import { cloudNow } from '../foundation/api/cloudClock';
import { isLeftToCloud } from '../mirror/messageSyncLog';
import { LONGEST_REPLY_MS } from './keptReplies';
import { repairTranscript } from './repairTranscript';

let askedAt = 0;

/**
 * Brings the whole of a reply that broke off at the end of the open chat, as soon as the cloud has it. To be called every
 * few seconds. The log of the cloud may have told of it while its first half was still arriving here, when nobody took it.
 */
export function fetchAwaitedReply(): void {
  const { selectedConversationId: id, messagesMap } = useChatStore.getState();
  const reply = id ? messagesMap[id]?.at(-1) : undefined;
  if (!id || !reply || !isLeftToCloud(reply)) return;
  const now = cloudNow();
  const ageMs = now - Date.parse(reply.createdAt);
  // Exponential backoff: the longer it takes, the longer it may still take.
  if (ageMs > LONGEST_REPLY_MS || now - askedAt < ageMs / 2) return;
  askedAt = now;
  void repairTranscript(id, true);
}
