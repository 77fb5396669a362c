import { useEffect, useState } from 'react';
import type { ConversationListParams } from '../../foundation/api/conversationsApi';
import { isWebBuild } from '../../foundation/device/runtime';

const LIST_SEARCH_DEBOUNCE_MS = 220;

interface CloudThreads {
  search: string;
  status: 'initial' | 'ready' | 'loading-more' | 'error';
  ids: ReadonlySet<string>;
  /** The start of the next page, or null if there is none. */
  cursor: string | null;
}

const NOTHING_YET = { status: 'initial', ids: new Set<string>(), cursor: null } as const;

/**
 * Returns the conversations that the cloud lists, and a function that loads more of them. Needed by the web build,
 * which has only some of the conversations. Returns null on the desktop, which has all of them.
 */
export function useCloudThreads(search: string, filter?: ConversationListParams['filter']) {
  const [list, setList] = useState<CloudThreads>({ ...NOTHING_YET, search });

  useEffect(() => {
    if (!isWebBuild()) return;
    const begin = () => {
      const first = { ...NOTHING_YET, search };
      setList(first);
      void readPage(first, filter).then(setList);
    };
    const timer = window.setTimeout(begin, search ? LIST_SEARCH_DEBOUNCE_MS : 0);
    return () => window.clearTimeout(timer);
  }, [search, filter]);

  if (!isWebBuild()) return null;
  return {
    ...list,
    loadMore() {
      if (list.status === 'loading-more' || !list.cursor) return;
      setList({ ...list, status: 'loading-more' });
      void readPage(list, filter).then(setList);
    },
  };
}

type Update = (current: CloudThreads) => CloudThreads;

/** Returns an update that adds the page after `list`, unless another list has replaced it in the meantime. */
async function readPage(list: CloudThreads, filter: ConversationListParams['filter']): Promise<Update> {
  const { search, cursor } = list;
  const page = await import('../../sync/cloudSyncServices')
    .then(({ listWebConversations }) => listWebConversations({ filter, cursor, q: search }))
    .catch(() => null);
  return (current) => {
    if (current.search !== search || current.cursor !== cursor) return current;
    if (!page) return { ...current, status: 'error' };
    return { ...current, status: 'ready', ids: new Set([...current.ids, ...page.ids]), cursor: page.cursor };
  };
}
