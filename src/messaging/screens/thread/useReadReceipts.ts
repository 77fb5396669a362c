import { useEffect, useState } from 'react';
import { useImStore } from '../../imStore';
import type { ImConversation } from '../../wire/conversations';

/** Marks messages as read while the user is looking at them. */
export function useReadReceipts(
  { id, head_timeline_seq: head, unread_count: unread }: ImConversation,
  isAtEnd: boolean,
) {
  const isLookedAt = useIsLookedAt();
  const isLoaded = useImStore((state) => state.messageWindows[id]?.status === 'ready');
  // Sends the position again after each sync, in case the cloud didn't receive it.
  const isSyncing = useImStore((state) => state.syncStatus === 'syncing');
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each new message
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
