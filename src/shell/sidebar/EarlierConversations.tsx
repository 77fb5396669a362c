import { useState } from 'react';
import { ScrollSentinel } from '../../workspace/pages/ScrollSentinel';

/** The end of the list in the web build, which brings more of it from the cloud on the way down. */
export function EarlierConversations() {
  const [{ pages, hasMore }, setProgress] = useState({ pages: 1, hasMore: true });

  async function loadNext() {
    const { loadMoreWebConversations } = await import('../../sync/cloudSyncServices');
    const next = await loadMoreWebConversations();
    // After a failure, the next way down tries again.
    if (next.ok) setProgress({ pages: pages + 1, hasMore: next.hasMore });
  }

  return hasMore && <ScrollSentinel key={pages} onNear={() => void loadNext().catch(() => {})} />;
}
