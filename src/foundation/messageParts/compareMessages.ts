import type { Message } from '../records/message';
import { compareTexts } from '../text/compareTexts';

/**
 * Sorts the messages of a conversation by time. Messages from two devices can have the same time, as can a question and
 * its reply from an earlier version: then the reply is last, and the ids decide the rest, so that all devices show the
 * same order. The local database sorts in the same way.
 */
export function compareMessages(a: Message, b: Message): number {
  return (
    compareTexts(a.createdAt, b.createdAt) ||
    Number(a.role === 'assistant') - Number(b.role === 'assistant') ||
    compareTexts(a.id, b.id)
  );
}
