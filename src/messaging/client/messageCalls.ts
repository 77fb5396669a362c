import { apiClient } from '../../foundation/api/apiClient';
import { withQuery } from '../../foundation/api/withQuery';
import { parseImSentMessage } from '../wire/agentRuns';
import type { ImContent } from '../wire/imContent';
import { parseImMedia, parseImMediaAccessBatch, parseImMediaReservation } from '../wire/media';
import { parseImMessage, parseImMessageHistory } from '../wire/messages';
import type { BeforeSeq } from './conversationCalls';
import type { ImSession } from './imInstallation';
import { conversationPath, imPath } from './imPaths';
import { buildImRequestOptions, validateImResult } from './imRequests';
import { leaveOutUnreadable } from './leaveOutUnreadable';
import { matchReply } from './matchReply';

interface ImMessageToSend {
  clientMessageId: string;
  content: ImContent;
  replyToMessageId?: string | null;
  /** Only for Groups: the revision of the member list that the sender has seen. */
  membershipRevision?: string | null;
  idempotencyKey: string;
}

interface ImMediaToReserve {
  conversationId: string;
  fileName: string;
  mimeType: string;
  sizeBytes: number;
  kind: 'image' | 'video';
  width: number | null;
  height: number | null;
  durationMs: number | null;
  variants: object[];
  idempotencyKey: string;
}

const readHistory = leaveOutUnreadable(parseImMessageHistory, { items: parseImMessage });

export const messageCalls = {
  messages(session: ImSession, conversationId: string, { beforeTimelineSeq, limit }: BeforeSeq = {}) {
    const query = { before_timeline_seq: beforeTimelineSeq, limit };
    const path = withQuery(conversationPath(conversationId, 'messages'), query);
    return validateImResult(apiClient.get(path, buildImRequestOptions(session)), readHistory);
  },

  message(session: ImSession, conversationId: string, messageId: string, signal?: AbortSignal) {
    const reply = apiClient.get(messagePath(conversationId, messageId), buildImRequestOptions(session, { signal }));
    const isWanted = (it: { id: string; conversation_id: string }) =>
      it.id === messageId && it.conversation_id === conversationId;
    return validateImResult(reply, matchReply(parseImMessage, isWanted, 'message'));
  },

  sendMessage(session: ImSession, conversationId: string, message: ImMessageToSend) {
    const { clientMessageId, content, replyToMessageId = null, membershipRevision, idempotencyKey } = message;
    const body = {
      client_message_id: clientMessageId,
      content,
      reply_to_message_id: replyToMessageId,
      ...(membershipRevision && { membership_revision: membershipRevision }),
    };
    const options = buildImRequestOptions(session, { idempotencyKey });
    const path = conversationPath(conversationId, 'messages');
    return validateImResult(apiClient.post(path, body, options), parseImSentMessage);
  },

  setReaction(session: ImSession, conversationId: string, messageId: string, emoji: string) {
    const path = messagePath(conversationId, messageId, 'reactions', emoji);
    return validateImResult(apiClient.put(path, undefined, buildImRequestOptions(session)), parseImMessage);
  },

  removeReaction(session: ImSession, conversationId: string, messageId: string, emoji: string) {
    const path = messagePath(conversationId, messageId, 'reactions', emoji);
    return validateImResult(apiClient.delete(path, buildImRequestOptions(session)), parseImMessage);
  },

  /** Resolves to the copy in the account's saved messages. */
  saveMessage(
    session: ImSession,
    source: { sourceConversationId: string; sourceMessageId: string; clientMessageId: string; idempotencyKey: string },
  ) {
    const { sourceConversationId, sourceMessageId, clientMessageId, idempotencyKey } = source;
    const path = messagePath(sourceConversationId, sourceMessageId, 'save');
    const options = buildImRequestOptions(session, { idempotencyKey });
    return validateImResult(apiClient.post(path, { client_message_id: clientMessageId }, options), parseImMessage);
  },

  reserveMedia(session: ImSession, { idempotencyKey, ...media }: ImMediaToReserve) {
    const body = {
      conversation_id: media.conversationId,
      file_name: media.fileName,
      mime_type: media.mimeType,
      size_bytes: media.sizeBytes,
      kind: media.kind,
      width: media.width,
      height: media.height,
      duration_ms: media.durationMs,
      variants: media.variants,
    };
    const options = buildImRequestOptions(session, { idempotencyKey });
    return validateImResult(apiClient.post(imPath('media', 'uploads'), body, options), parseImMediaReservation);
  },

  completeMedia(session: ImSession, mediaId: string) {
    const path = imPath('media', 'uploads', mediaId, 'complete');
    return validateImResult(apiClient.post(path, undefined, buildImRequestOptions(session)), parseImMedia);
  },

  mediaAccess(session: ImSession, conversationId: string, requests: { mediaId: string; variant: string }[]) {
    const body = {
      conversation_id: conversationId,
      requests: requests.map(({ mediaId, variant }) => ({ media_id: mediaId, variant })),
    };
    const reply = apiClient.post(imPath('media', 'access'), body, buildImRequestOptions(session));
    return validateImResult(reply, parseImMediaAccessBatch);
  },
};

function messagePath(conversationId: string, messageId: string, ...parts: string[]): string {
  return conversationPath(conversationId, 'messages', messageId, ...parts);
}
