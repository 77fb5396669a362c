import type { Message } from '../../foundation/records/message';

/** The last reply of a conversation, if it has ended well: its actions stay in sight. */
export function latestSettledAssistantId(messages: readonly Message[]): string | null {
  const last = messages.findLast((message) => message.role === 'assistant');
  return last?.status === 'complete' || last?.status === 'stopped' ? last.id : null;
}
