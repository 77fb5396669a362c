/*
 * Turns the query of a URL into one page of conversations: SQL filters and sorts, JavaScript
 * matches the title, and the full rows are read only for the conversations on the page.
 */
import type { Account } from './accounts';
import { conversationRow } from './conversationRows';
import { textOf } from './http';
import { limitOf } from './pages';

const FILTERS: Partial<Record<string, string>> = {
  deleted: 'deleted_at IS NOT NULL',
  starred: 'deleted_at IS NULL AND starred',
};

interface ListedConversation {
  id: string;
  title: string | null;
  position: number;
  latest_at: string;
}

/** Keyset pagination: the conversations that changed last come first. The cursor is the place of the last row. */
export function listConversations(account: Account, { searchParams }: URL) {
  const limit = limitOf(searchParams);
  // `toLowerCase` also folds letters like Ä, which SQLite's own LIKE leaves as they are.
  const wanted = textOf(searchParams.get('q')).toLowerCase();
  const cursor = /^(\d+) (.*)$/s.exec(searchParams.get('cursor') ?? '');
  const conditions = [FILTERS[searchParams.get('filter') ?? ''] ?? 'deleted_at IS NULL'];
  // `position` decides between rows of the same time, so none is skipped or repeated between
  // pages.
  if (cursor) conditions.push('(latest_at, position) < (?, ?)');
  // One row more than the limit shows whether another page follows. A search reads without a limit
  // (-1 in SQLite), because titles are matched only afterwards and a limit could cut off matches.
  const found = account.conversations
    .select<ListedConversation>(
      'id, title, position, latest_at',
      `${conditions.join(' AND ')} ORDER BY latest_at DESC, position DESC LIMIT ?`,
      ...(cursor ? [cursor[2], Number(cursor[1])] : []),
      wanted ? -1 : limit + 1,
    )
    .filter(({ title }) => textOf(title).toLowerCase().includes(wanted));
  const shown = found.slice(0, limit);
  const last = found.length > limit ? shown.at(-1) : undefined;
  return {
    items: shown.map(({ id }) => conversationRow(account, id)),
    has_more: last !== undefined,
    next_cursor: last ? `${last.position} ${last.latest_at}` : null,
  };
}
