import type { Message } from '../records/message';
import { compareTexts } from '../text/compareTexts';

/**
 * The order of a conversation. Two devices, and the question and answer of an earlier version, can share a time: then the
 * answer comes last, and the ids settle the rest, so that all devices show the same. The local database sorts alike.
 */
export function compareMessages(a: Message, b: Message): number {
  return (
    compareTexts(a.createdAt, b.createdAt) ||
    Number(a.role === 'assistant') - Number(b.role === 'assistant') ||
    compareTexts(a.id, b.id)
  );
}
