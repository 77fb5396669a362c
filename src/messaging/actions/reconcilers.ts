import { ImRequestTokens } from '../recovery/requestGuards';
import type { ImMessage } from '../wire/messages';
import type { DesiredStateReconciler } from './desiredStateReconciler';

// Changes that are being sent. Their keys begin with the conversation's id.

/** By conversation, message and emoji. */
export const reactions = new Map<string, DesiredStateReconciler<ImMessage, boolean>>();

/** By conversation and message. */
export const pins = new Map<string, DesiredStateReconciler<boolean, boolean>>();
export const pinLoadTokens = new ImRequestTokens();
export const memberLoadTokens = new ImRequestTokens();

/** Cancels the changes in these conversations, or in all. */
export function cancelReactions(conversationIds?: readonly string[]): void {
  cancel(reactions, conversationIds);
}

export function cancelPins(conversationIds?: readonly string[]): void {
  if (conversationIds) pinLoadTokens.invalidate(conversationIds);
  else pinLoadTokens.clear();
  cancel(pins, conversationIds);
}

function cancel(changes: Map<string, { cancel(): void }>, conversationIds?: readonly string[]): void {
  for (const [key, change] of changes) {
    if (conversationIds && !conversationIds.some((id) => key.startsWith(`${id}|`))) continue;
    change.cancel();
    changes.delete(key);
  }
}
