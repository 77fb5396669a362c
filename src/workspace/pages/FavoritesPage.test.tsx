/*
 * Checks the favorites page in a real browser against the real chat store. Each test puts
 * conversations into the store, opens the page and reads the row titles or messages from the DOM.
 * The store, local storage and viewport are reset around each test, because the page remembers its
 * sort order.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { useChatStore } from '../../chat/chatStore';
import { installFakeHost } from '../../foundation/device/installFakeHost.testing';
import type { Conversation } from '../../foundation/records/conversation';
import { accessibilityFaults } from '../../kit/accessibilityFaults';
import { FavoritesPage } from './FavoritesPage';

const initialChat = useChatStore.getState();

/**
 * The title is also the id, so tests can pass a title to store actions. The days go into a date
 * after a fixed zero, so they must be single digits.
 */
const conversation = (title: string, createdDay: number, updatedDay: number, more: Partial<Conversation> = {}) =>
  ({
    id: title,
    title,
    kind: 'chat',
    starred: true,
    createdAt: `2026-01-0${createdDay}T00:00:00.000Z`,
    updatedAt: `2026-02-0${updatedDay}T00:00:00.000Z`,
    ...more,
  }) as Conversation;

const titles = () => [...document.querySelectorAll('li .qv-truncate')].map((title) => title.textContent);

function open() {
  return render(
    <main style={{ height: 600 }}>
      <FavoritesPage />
    </main>,
  );
}

beforeEach(async () => {
  installFakeHost();
  localStorage.clear();
  await page.viewport(900, 600);
});
// The `true` replaces the whole state instead of merging into it.
afterEach(() => useChatStore.setState(initialChat, true));

test('lists starred conversations in the order that was chosen last', async () => {
  // One conversation for each reason to be left out. With day 9 for both dates they would top
  // either date order, so a missing filter would show.
  const hidden = [{ starred: false }, { archived: true }, { ephemeral: true }];
  useChatStore.setState({
    conversations: [
      ...hidden.map((more, index) => conversation(`hidden ${index}`, 9, 9, more)),
      conversation('Zebra', 3, 1),
      conversation('Äpfel', 1, 2),
      conversation('Birnen', 2, 3),
    ],
  });
  const view = await open();
  // The updated days are 3, 2 and 1. By creation the days are Zebra 3, Birnen 2 and Äpfel 1, which
  // gives the different order expected below.
  expect(titles()).toEqual(['Birnen', 'Äpfel', 'Zebra']);
  expect(await accessibilityFaults()).toEqual([]);

  for (const [label, expected] of [
    ['Recently created', ['Zebra', 'Birnen', 'Äpfel']],
    ['Name (A–Z)', ['Äpfel', 'Birnen', 'Zebra']],
  ] as const) {
    await page.getByRole('button', { name: 'Sort' }).click();
    await page.getByRole('menuitemradio', { name: label }).click();
    expect(titles()).toEqual(expected);
  }
  // Mounting the page again proves that the order was stored, not just held in component state.
  await view.unmount();
  await open();
  expect(titles()).toEqual(['Äpfel', 'Birnen', 'Zebra']);

  useChatStore.getState().toggleStar('Birnen');
  await expect.poll(titles).toEqual(['Äpfel', 'Zebra']);
});

test('shows different messages for a search without results and for a page without favorites', async () => {
  useChatStore.setState({ conversations: [conversation('Zebra', 1, 1)] });
  await open();
  await page.getByRole('textbox', { name: 'Search favorites' }).fill('lion');
  await expect.element(page.getByText('No favorites match your search')).toBeVisible();
  // The search text is still "lion" here, so the message must depend on whether there are
  // favorites at all, not on the search.
  useChatStore.setState({ conversations: [] });
  await expect.element(page.getByText('No favorites yet')).toBeVisible();
});
