import { useState } from 'react';
import { ScrollSentinel } from '../../workspace/pages/ScrollSentinel';

/** Loads more conversations from the cloud when the user scrolls to the end of the list. Web build only. */
export function EarlierConversations() {
  const [{ pages, hasMore }, setProgress] = useState({ pages: 1, hasMore: true });

  async function loadNext() {
    const { loadMoreWebConversations } = await import('../../sync/cloudSyncServices');
    const next = await loadMoreWebConversations();
    // After a failure, scrolling to the end again retries.
    if (next.ok) setProgress({ pages: pages + 1, hasMore: next.hasMore });
  }

  return hasMore && <ScrollSentinel key={pages} onNear={() => void loadNext().catch(() => {})} />;
}
