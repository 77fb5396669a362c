import { previousUserQuestion } from '../../render/message/previousUserQuestion';
import type { CommitteeSession } from '../committeeState';

/** Returns the question as the user sees it. The prompt also contains text that only models get. */
export function committeeQuestion({ conversationId, messageId, prompt }: CommitteeSession): string {
  return (messageId && previousUserQuestion(conversationId, messageId)) || prompt;
}
