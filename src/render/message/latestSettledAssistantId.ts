import type { Message } from '../../foundation/records/message';

/** Returns the id of the last reply if it is complete or was stopped, or else null. Its actions are always visible. */
export function latestSettledAssistantId(messages: readonly Message[]): string | null {
  const last = messages.findLast((message) => message.role === 'assistant');
  return last?.status === 'complete' || last?.status === 'stopped' ? last.id : null;
}
