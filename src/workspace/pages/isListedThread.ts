import type { Conversation } from '../../foundation/records/conversation';

/**
 * Whether the list of all conversations includes this one. Archived ones and those of notebooks are listed elsewhere.
 */
export function isListedThread({ archived, ephemeral, notebookId }: Conversation): boolean {
  return !archived && !ephemeral && !notebookId;
}
