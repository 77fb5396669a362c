import { useEffect, useState } from 'react';
import { useImStore } from '../../imStore';
import type { ImConversation } from '../../wire/conversations';

/** What stands before the user's eyes counts as read. */
export function useReadReceipts(
  { id, head_timeline_seq: head, unread_count: unread }: ImConversation,
  isAtEnd: boolean,
) {
  const isLookedAt = useIsLookedAt();
  const isLoaded = useImStore((state) => state.messageWindows[id]?.status === 'ready');
  // What the cloud didn't hear is said again after each sync.
  const isSyncing = useImStore((state) => state.syncStatus === 'syncing');
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new message is read, too
  useEffect(() => {
    const isSeen = isAtEnd && isLookedAt && isLoaded;
    if (isSeen && !isSyncing && unread !== '0') void useImStore.getState().advanceRead(id);
  }, [id, head, unread, isAtEnd, isLookedAt, isLoaded, isSyncing]);
}

function useIsLookedAt(): boolean {
  const [isLookedAt, setIsLookedAt] = useState(() => document.hasFocus());
  useEffect(() => {
    const listeners = new AbortController();
    const { signal } = listeners;
    window.addEventListener('focus', () => setIsLookedAt(true), { signal });
    window.addEventListener('blur', () => setIsLookedAt(false), { signal });
    return () => listeners.abort();
  }, []);
  return isLookedAt;
}
