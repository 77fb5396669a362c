/*
 * Finds the messages of a conversation that contain a committee block and hands them to the
 * committee store, which CommitteeTurn reads. Message objects that were handed over before are
 * skipped, so an update of the chat costs work only for new or replaced messages.
 */
import { useLayoutEffect, useRef } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { useChatStore } from '../../chat/chatStore';
import { conversationHistoryBefore } from '../../chat/context/conversationHistory';
import { findCommitteeBlock } from '../../foundation/messageParts/contentBlocks';
import type { Message } from '../../foundation/records/message';
import { useCommitteeStore } from '../committeeStore';

/** Restores the stored turns of a conversation as sessions, before the first paint. */
export function useCommitteeSessions(conversationId: string | null): void {
  // filter() returns a new array on every store update. useShallow compares its elements, so the
  // effect runs only when a carrier was added, removed or replaced.
  const carriers = useChatStore(
    useShallow(({ messagesMap }) =>
      (messagesMap[conversationId ?? ''] ?? []).filter(({ contentBlocks }) => findCommitteeBlock(contentBlocks)),
    ),
  );
  // Remembers objects and not ids: a message replaced by a new object is restored again. Being
  // weak, the set doesn't keep old messages in memory.
  const seen = useRef(new WeakSet<Message>());
  useLayoutEffect(() => {
    const changed = carriers.filter((message) => !seen.current.has(message));
    if (changed.length === 0) return;
    const turns = changed.flatMap((message) => {
      seen.current.add(message);
      const { id: messageId, conversationId } = message;
      // Read when the effect runs, so changes to other messages don't trigger it.
      const messages = useChatStore.getState().messagesMap[conversationId] ?? [];
      const block = findCommitteeBlock(message.contentBlocks);
      const conversationHistory = conversationHistoryBefore(messages, messageId);
      return block ? [{ block, messageId, conversationId, conversationHistory }] : [];
    });
    useCommitteeStore.getState().hydrateSessions(turns);
  }, [carriers]);
}
