import type { ChatState } from './chatState';

/** The conversation's own instructions. */
export function manualSystemPrompt(
  { conversationContextMap, conversations }: ChatState,
  conversationId: string,
): string | null {
  const stored = conversations.find((it) => it.id === conversationId)?.systemPrompt;
  return conversationContextMap[conversationId] || stored || null;
}
