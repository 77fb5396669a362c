/*
 * Renders the pages and a menu in a real browser, with the API's list methods replaced by spies,
 * to check paging, search and recovery from failed requests. `answerWith` plays the cloud, and a
 * single failure is queued in front of its answers where a test needs one. The chat store is
 * shared by the tests, so it is reset after each.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { useChatStore } from '../../chat/chatStore';
import { conversationsApi, type ServerConversationRow } from '../../foundation/api/conversationsApi';
import { projectsApi } from '../../foundation/api/projectsApi';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { AllThreadsPage } from './AllThreadsPage';
import { FavoritesPage } from './FavoritesPage';
import { MoveToProjectItem } from './MoveToProjectItem';

// In the web build, the window has only some of the account's data.

const initialChat = useChatStore.getState();
const failure = { success: false, error: { code: 'BUSY', message: '' } } as const;

/** Lists rows page by page, as the cloud does. */
function answerWith(rows: ServerConversationRow[]) {
  // Filters before it slices, so a cursor counts matching rows and not all rows.
  return vi.spyOn(conversationsApi, 'list').mockImplementation(async ({ filter, q = '', cursor, limit = 0 } = {}) => {
    const found = rows.filter(({ title, starred }) => title.includes(q) && (filter !== 'starred' || starred));
    // The cursor is an offset written as text, and null counts as 0. With 45 rows and a limit of
    // 20, the pages end at 20, 40 and 60, and return the cursors '20', '40' and null.
    const end = Number(cursor) + Number(limit);
    const has_more = end < found.length;
    const items = found.slice(Number(cursor), end);
    return { success: true, data: { items, has_more, next_cursor: has_more ? String(end) : null } };
  });
}

/**
 * Each row is a minute older than the one before, so the order by update time is also the order by
 * index.
 */
const row = (index: number, starred = false) =>
  ({
    id: `c${index}`,
    title: `Thread ${index}`,
    starred,
    pinned_at: null,
    updated_at: new Date(Date.UTC(2026, 0, 1) - index * 60_000).toISOString(),
  }) as ServerConversationRow;

const rowCount = () => document.querySelectorAll('li').length;
const scrollTo = (top: number) => document.querySelector('.qv-threads-page')?.scrollTo(0, top);
const nextFrame = () => new Promise(requestAnimationFrame);

beforeEach(() => page.viewport(900, 600));
// `true` replaces the whole state instead of merging, so keys added by a test are dropped too.
afterEach(() => useChatStore.setState(initialChat, true));

test('all threads are loaded page by page, and a search also finds those that are not loaded', async () => {
  const list = answerWith(Array.from({ length: 45 }, (_, index) => row(index)));
  await render(
    <main style={{ height: 600 }}>
      <AllThreadsPage />
    </main>,
  );
  await expect.poll(rowCount).toBe(20);
  // Fails just the next request. The rows already shown must stay, and the cursor must not move
  // on.
  list.mockResolvedValueOnce(failure);
  scrollTo(10_000);
  await expect.poll(() => list.mock.calls.length).toBe(2);
  expect(rowCount()).toBe(20);
  // The next page is loaded each time the end of the list becomes visible.
  const scrollOn = async () => {
    // Going to the top first takes the end of the list out of view, so that it can become visible
    // again. The frames in between give the page time to notice.
    for (const top of [0, 10_000]) {
      scrollTo(top);
      await nextFrame();
      await nextFrame();
    }
    return rowCount();
  };
  await expect.poll(scrollOn).toBe(45);
  // '20' appears twice: once for the failed request and once for its repetition. '40' then brings
  // the last five rows.
  expect(list.mock.calls.map(([query]) => query?.cursor)).toEqual([null, '20', '20', '40']);

  const requests = list.mock.calls.length;
  await page.getByRole('textbox', { name: 'Search conversations...' }).fill('Thread 44');
  // Filling in the text must cause one request, which starts again at a null cursor. Of the titles
  // 0 to 44, one contains 'Thread 44'.
  await expect.poll(() => list.mock.calls.length).toBe(requests + 1);
  expect(list).toHaveBeenLastCalledWith(expect.objectContaining({ q: 'Thread 44', cursor: null }));
  await expect.poll(rowCount).toBe(1);
});

test('favorites are loaded from the cloud, and a failure is not shown as an empty list', async () => {
  // The first request fails and later ones are answered. Row 1 has no star, so the filter leaves
  // only row 2.
  answerWith([row(1), row(2, true)]).mockResolvedValueOnce(failure);
  const favorites = (key: string) => (
    <main key={key} style={{ height: 600 }}>
      <FavoritesPage />
    </main>
  );
  const screen = await render(favorites('first'));
  await expect.element(page.getByText("Couldn't load your favorites. Try again.")).toBeVisible();
  // Another key makes React mount the page anew, which requests the list again.
  await screen.rerender(favorites('second'));
  await expect.element(page.getByRole('listitem')).toHaveTextContent('Thread 2');
  useChatStore.getState().toggleStar('c2');
  await expect.element(page.getByText('No favorites yet')).toBeVisible();
});

test('the projects are loaded when their menu opens, and can be requested again after a failure', async () => {
  // The failure is used up by the request on hover, and the click on Retry gets the project. Hence
  // two calls in all.
  const list = vi.spyOn(projectsApi, 'list').mockResolvedValueOnce(failure);
  list.mockResolvedValue({ success: true, data: { projects: [{ id: 'p', name: 'Garden' } as never] } });
  await render(
    <PopoverMenu anchorEl={document.body} onClose={() => {}}>
      <MoveToProjectItem conversation={{ id: 'c' } as never} onClose={() => {}} />
    </PopoverMenu>,
  );
  await page.getByRole('menuitem', { name: 'Move to project' }).hover();
  await page.getByRole('menuitem', { name: 'Retry' }).click();
  await expect.element(page.getByRole('menuitemradio', { name: 'Garden' })).toBeVisible();
  expect(list).toHaveBeenCalledTimes(2);
});
