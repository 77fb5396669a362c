import { createRandomId } from '../../foundation/ids';
import type { Conversation } from '../../foundation/records/conversation';
import type { Message } from '../../foundation/records/message';
import type { ActiveStream } from '../chatState';
import { defaultConversationTitle, titleSources } from '../context/titles';
import { createMascotTurnActivity } from './mascotTurnActivity';

/** Creates the stream of a reply that is about to start. The mascot uses the question as the turn's title. */
export function openReplyStream(
  conversation: Conversation,
  userMessage: Message,
  parts: Pick<ActiveStream, 'assistantMessageId' | 'settlePendingTitle' | 'previousReply'>,
): ActiveStream {
  const { activityTitleSource } = titleSources(userMessage.content, userMessage.pastedBlocks);
  const desktopZibboActivity = createMascotTurnActivity({
    turnId: createRandomId(),
    conversationId: conversation.id,
    titleSource: activityTitleSource || conversation.title || defaultConversationTitle(),
  });
  return Object.assign(new AbortController(), {
    ...parts,
    desktopZibboActivity,
    latestEvent: { at: performance.now(), isText: false },
    complete: () => {},
  });
}
