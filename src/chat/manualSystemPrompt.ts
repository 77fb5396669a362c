import type { ChatState } from './chatState';

/** Returns the user's instructions for this conversation. */
export function manualSystemPrompt(
  { conversationContextMap, conversations }: ChatState,
  conversationId: string,
): string | null {
  const stored = conversations.find((it) => it.id === conversationId)?.systemPrompt;
  return conversationContextMap[conversationId] || stored || null;
}
