import type { Conversation } from '../../foundation/records/conversation';

/** Whether the list of all conversations shows this one. Other places show what is archived or belongs to a notebook. */
export function isListedThread({ archived, ephemeral, notebookId }: Conversation): boolean {
  return !archived && !ephemeral && !notebookId;
}
