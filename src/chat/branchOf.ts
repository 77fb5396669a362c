import { cloudNow } from '../foundation/api/cloudClock';
import { createRandomId, nowIso } from '../foundation/ids';
import { createCommitteeSessionId } from '../foundation/messageParts/committee';
import type { Conversation } from '../foundation/records/conversation';
import type { Message } from '../foundation/records/message';
import { t } from '../i18n/translate';
import { titleSoFar } from './context/titles';
import { systemMarker, timeAfter } from './messageRecords';
import { breakOffReply } from './turn/finishReply';

export const BRANCH_MARKER_PREFIX = '__branch__';

/**
 * Returns a new conversation with copies of the messages up to and including `messageId`, or null if there is no such
 * message.
 */
export function branchOf(
  source: Conversation,
  messages: Message[],
  messageId: string,
): { conversation: Conversation; messages: Message[] } | null {
  const end = messages.findIndex((it) => it.id === messageId);
  if (end < 0) return null;
  const id = createRandomId();
  const now = nowIso(cloudNow());
  const copies = messages.slice(0, end + 1).map((message) => copyMessage(message, id));
  // The title is stored in the branch and its marker, so a default title is replaced by the beginning of the question.
  const sourceTitle = titleSoFar(source, messages);
  const origin = JSON.stringify({ sourceId: source.id, sourceTitle });
  return {
    conversation: {
      ...structuredClone(source),
      id,
      title: `${t('chat.branch.title_prefix')} · ${sourceTitle}`,
      messageCount: 0,
      // Otherwise the branch could be missing from the list of conversations.
      archived: false,
      notebookId: null,
      createdAt: now,
      updatedAt: now,
    },
    messages: [...copies, systemMarker(id, BRANCH_MARKER_PREFIX + origin, null, nowIso(timeAfter(copies)))],
  };
}

function copyMessage(message: Message, conversationId: string): Message {
  // A reply may still be streaming into the original. Its copy ends here.
  const settled = message.status === 'streaming' ? breakOffReply(message, 'stopped') : message;
  const copy = structuredClone(settled);
  // With its own session id, continuing a copied committee turn doesn't continue the original one.
  const contentBlocks = copy.contentBlocks?.map((block) =>
    block.type === 'committee' ? { ...block, sessionId: createCommitteeSessionId() } : block,
  );
  return { ...copy, contentBlocks: contentBlocks ?? null, id: createRandomId(), conversationId };
}
