import type { Message } from '../../foundation/records/message';
import { hasUsableText, messageTextForModel } from './messageTextForModel';

/**
 * Leaves out the questions that a provider has refused for what they contain, such as a file that it can't read.
 * Otherwise it would refuse every later question, too. Any question since the last reply may have been the reason.
 */
export function withoutRefusedQuestions(messages: readonly Message[]): Message[] {
  const refused = new Set<Message>();
  let unanswered: Message[] = [];
  for (const message of messages) {
    if (message.role === 'user') unanswered.push(message);
    if (message.role !== 'assistant') continue;
    if (message.meta?.isRefused) for (const question of unanswered) refused.add(question);
    if (message.meta?.isRefused || (hasUsableText(message) && messageTextForModel(message))) unanswered = [];
  }
  return messages.filter((message) => !refused.has(message));
}
