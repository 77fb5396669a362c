import { previousUserQuestion } from '../../render/message/previousUserQuestion';
import type { CommitteeSession } from '../committeeState';

/** The question as people read it. The prompt also holds what only models get. */
export function committeeQuestion({ conversationId, messageId, prompt }: CommitteeSession): string {
  return (messageId && previousUserQuestion(conversationId, messageId)) || prompt;
}
