/*
 * Connects an opened artifact to the reply it came from, so that its panel can follow the text
 * while it grows.
 */
import { useMemo } from 'react';
import type { OpenArtifact } from '../../chat/chatState';
import { useChatStore } from '../../chat/chatStore';
import { messageFences } from '../../render/blocks/messageFences';

/** Returns an artifact's current text in its reply, and whether the model is still writing it. */
export function useLiveArtifact(artifact: OpenArtifact): { text: string; isStreaming: boolean } {
  const { conversationId, messageId, sourceBlockIndex, content } = artifact;
  // Without a block index there is nothing to follow, so the artifact's own content is used.
  const message = useChatStore((state) =>
    sourceBlockIndex === undefined ? undefined : state.messagesMap[conversationId]?.find(({ id }) => id === messageId),
  );
  const isReplyLive = useChatStore((state) => state.streamingMap[conversationId]?.assistantMessageId === messageId);
  const fence = useMemo(
    () => (message && sourceBlockIndex !== undefined ? messageFences(message)[sourceBlockIndex] : undefined),
    [message, sourceBlockIndex],
  );
  // A missing fence gives undefined, not false, so it never counts as streaming.
  return { text: fence?.content ?? content, isStreaming: isReplyLive && fence?.closed === false };
}
