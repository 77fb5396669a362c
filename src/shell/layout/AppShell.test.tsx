import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { useChatStore } from '../../chat/chatStore';
import { initialChatState } from '../../chat/initialChatState';
import { revealChat } from '../../chat/revealChat';
import { useUserStore } from '../../foundation/account/userStore';
import { installFakeHost } from '../../foundation/device/installFakeHost.testing';
import type { Conversation } from '../../foundation/records/conversation';
import type { Message } from '../../foundation/records/message';
import { accessibilityFaults } from '../../kit/accessibilityFaults';
import { keepFocusPlace } from '../../kit/dialogs/keepFocusPlace';
import { SIDEBAR_WIDTH_STORAGE_KEY } from '../../kit/sidebarWidth';
import { useUnsavedChangesStore } from '../../mirror/unsavedChanges';
import { AppShell } from './AppShell';

const conversation = (index: number, more: Partial<Conversation> = {}) =>
  ({
    id: `c${index}`,
    title: `Conversation ${index}`,
    kind: 'chat',
    projectId: null,
    defaultModelId: null,
    updatedAt: new Date(Date.UTC(2026, 0, 1) - index * 60_000).toISOString(),
    ...more,
  }) as Conversation;

beforeAll(keepFocusPlace);
beforeEach(async () => {
  installFakeHost({ 'db:settings:get': ({ defaultValue }) => ({ success: true, data: defaultValue }) });
  await page.viewport(1032, 700);
  localStorage.removeItem(SIDEBAR_WIDTH_STORAGE_KEY);
  useUserStore.setState({ isAuthenticated: true, currentUser: { name: 'Mara' } as never });
});

async function openShell(conversations: Conversation[]) {
  useChatStore.setState({ ...initialChatState(), conversations });
  const screen = await render(
    <div style={{ height: 600, width: 1000 }}>
      <AppShell />
    </div>,
  );
  return {
    screen,
    sidebar: screen.getByRole('navigation', { name: 'Chats' }),
    resizer: screen.getByRole('separator', { name: 'Collapse sidebar · Drag to resize' }),
    row: (index: number) => screen.getByRole('button', { name: `Conversation ${index}`, exact: true }),
  };
}

test('only the visible rows of five thousand conversations are rendered, even after scrolling', async () => {
  const { screen, row } = await openShell(Array.from({ length: 5_000 }, (_, index) => conversation(index)));
  await expect.element(row(0)).toBeVisible();
  const rows = () => screen.container.querySelectorAll('.qv-recent-row').length;
  expect(rows()).toBeLessThan(80);

  const scroller = screen.container.querySelector('.qv-overlay-scroll-area');
  scroller?.scrollTo({ top: scroller.scrollHeight });
  await expect.element(row(4_999)).toBeVisible();
  expect(rows()).toBeLessThan(80);
  expect(screen.container.querySelector('.qv-recent-row [tabindex="0"]')).not.toBeNull();
});

test('Tab passes the list of conversations in one step, and the arrow keys move within it', async () => {
  const { screen, row } = await openShell([0, 1, 2].map((index) => conversation(index)));
  row(0).element().focus();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(row(2)).toHaveFocus();
  await userEvent.tab();
  await expect.element(screen.getByRole('button', { name: 'More actions: Conversation 2' })).toHaveFocus();
  await userEvent.tab();
  expect(document.activeElement?.closest('.qv-recent-row')).toBeNull();
  await userEvent.tab({ shift: true });
  await userEvent.tab({ shift: true });
  await expect.element(row(2)).toHaveFocus();
});

test('the edge of the sidebar resizes it, and collapses it when clicked or dragged too far', async () => {
  const { sidebar, resizer } = await openShell([]);
  const drag = async (distance: number) => {
    const edge = resizer.element();
    const clientX = edge.getBoundingClientRect().left;
    edge.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, clientX }));
    if (distance) window.dispatchEvent(new MouseEvent('mousemove', { clientX: clientX + distance }));
    window.dispatchEvent(new MouseEvent('mouseup'));
  };
  const storedWidth = () => localStorage.getItem(SIDEBAR_WIDTH_STORAGE_KEY);

  await drag(60);
  await expect.element(resizer).toHaveAttribute('aria-valuenow', '330');
  expect(storedWidth()).toBe('330');
  (resizer.element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}{ArrowRight}');
  await expect.element(resizer).toHaveAttribute('aria-valuenow', '320');
  expect(storedWidth()).toBe('320');

  await drag(0);
  await expect.element(sidebar).not.toBeInTheDocument();
  expect(storedWidth()).toBe('320');

  await userEvent.keyboard('{Control>}\\{/Control}');
  await expect.element(sidebar).toBeVisible();
  await drag(-200);
  await expect.element(sidebar).not.toBeInTheDocument();
  expect(storedWidth()).toBe('220');
});

test('a collapsed sidebar is shown while the pointer is on it or in one of its menus', async () => {
  const { screen, sidebar } = await openShell([]);
  await userEvent.keyboard('{Control>}\\{/Control}');
  const expand = screen.getByRole('button', { name: 'Expand sidebar' });
  await expand.hover();
  await expect.element(sidebar).toBeVisible();
  await screen.getByRole('button', { name: 'Mara' }).click();
  await screen.getByRole('menuitem', { name: 'Sign Out' }).hover();
  await new Promise((resolve) => setTimeout(resolve, 400));
  await expect.element(sidebar).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await screen.getByRole('main').hover({ position: { x: 900, y: 300 } });
  await expect.element(sidebar).not.toBeInTheDocument();
});

test('a collapsed sidebar stays open after a click on its button, even if its preview was open', async () => {
  const { screen, sidebar, row } = await openShell([conversation(1)]);
  await row(1).click();
  await userEvent.keyboard('{Control>}\\{/Control}');
  const expand = screen.getByRole('button', { name: 'Expand sidebar' });
  await expand.hover();
  await expect.element(sidebar).toBeVisible();
  // Wait until the preview has stopped moving.
  await new Promise((resolve) => setTimeout(resolve, 400));
  await expand.click();
  await screen.getByRole('main').hover({ position: { x: 600, y: 300 } });
  await new Promise((resolve) => setTimeout(resolve, 400));
  await expect.element(sidebar).toBeVisible();
  expect(useChatStore.getState().selectedConversationId).toBe('c1');
});

test('the focus moves to the other button when the sidebar opens or closes', async () => {
  const { screen, resizer } = await openShell([]);
  const collapse = screen.getByRole('button', { name: 'Collapse sidebar' });
  const expand = screen.getByRole('button', { name: 'Expand sidebar' });
  (collapse.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(expand).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(collapse).toHaveFocus();
  (resizer.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(expand).toHaveFocus();

  await userEvent.keyboard('{Enter}');
  (screen.getByRole('button', { name: 'Mara' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('menuitem', { name: 'Settings' })).toHaveFocus();
  await userEvent.keyboard('{Control>}\\{/Control}');
  await expect.element(expand).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await page.viewport(700, 700);
  await expect.element(expand).toHaveFocus();
});

test('in a narrow window, Escape closes the sidebar that covers the page', async () => {
  const { screen } = await openShell([]);
  await page.viewport(700, 700);
  const expand = screen.getByRole('button', { name: 'Expand sidebar' });
  await expand.click();
  await expect.element(screen.getByRole('button', { name: 'Collapse sidebar' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(expand).toHaveFocus();
});

test('back and forward lead through the pages that were open, except deleted conversations', async () => {
  const { screen, row } = await openShell([conversation(1), conversation(2), conversation(3, { projectId: 'p1' })]);
  const title = screen.getByRole('heading', { name: /Conversation \d/ });
  await row(1).click();
  await row(2).click();
  // A conversation of a project is not in the list, but search and the list of all conversations open it.
  useChatStore.getState().selectConversation('c3');
  await expect.element(title).toHaveTextContent('Conversation 3');
  await userEvent.keyboard('{Control>}\\{/Control}');

  await screen.getByRole('button', { name: 'Back', exact: true }).click();
  await expect.element(title).toHaveTextContent('Conversation 2');
  useChatStore.getState().deleteConversation('c1');
  await screen.getByRole('button', { name: 'Back', exact: true }).click();
  await expect.element(title).not.toBeInTheDocument();
  await screen.getByRole('button', { name: 'Forward' }).click();
  await expect.element(title).toHaveTextContent('Conversation 2');
});

test('a sentence that becomes anonymous can be continued with a space', async () => {
  const { screen } = await openShell([]);
  const text = screen.getByRole('textbox');
  await expect.element(text).toHaveFocus();
  await userEvent.keyboard('I have');
  await screen.getByRole('button', { name: 'Anonymous' }).first().click();
  await expect.element(text).toHaveFocus();
  await userEvent.keyboard(' a secret');
  await expect.element(text).toHaveTextContent('I have a secret');
  expect(useChatStore.getState().anonymousMode).toBe(true);
});

test('deleting a conversation from its row has to be confirmed', async () => {
  const { screen, row } = await openShell([conversation(1), conversation(2)]);
  const openMenu = async () => {
    await row(1).hover();
    await screen.getByRole('button', { name: 'More actions' }).first().click();
    await screen.getByRole('menuitem', { name: 'Delete' }).click();
  };
  await openMenu();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(row(1)).toBeVisible();
  await openMenu();
  await userEvent.keyboard('{Enter}');
  await expect.element(row(1)).not.toBeInTheDocument();
  await expect.element(row(2)).toHaveFocus();
});

test('if another device deletes the focused conversation, the next one gets the focus', async () => {
  const { row } = await openShell([conversation(1), conversation(2), conversation(3)]);
  (row(1).element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowDown}');
  useChatStore.setState({ conversations: [conversation(1), conversation(3)] });
  await expect.element(row(3)).toHaveFocus();
});

test('the window has no accessibility faults', async () => {
  const untitled = conversation(3, { title: 'New conversation' });
  const { screen, row } = await openShell([conversation(1, { pinned: true }), conversation(2), untitled]);
  useChatStore.setState({
    titleGenerationMap: { c3: { requestId: 'title', provider: 'openai' } },
    unreadConversations: { c1: true },
  });
  await expect.element(screen.getByRole('button', { name: 'Conversation 1 Unread' })).toBeVisible();
  await row(2).click();
  await screen.getByRole('button', { name: 'Mara' }).click();
  expect(await accessibilityFaults()).toEqual([]);
});

test('shortcuts for a conversation do nothing while another page hides it', async () => {
  const { row } = await openShell([conversation(1)]);
  await row(1).click();
  const regenerateMessage = vi.fn();
  const messages = [{ id: 'reply', role: 'assistant' } as Message];
  useChatStore.setState({ regenerateMessage, currentMessages: () => messages, chatView: 'favorites' });
  const regenerate = () => userEvent.keyboard('{Control>}{Shift>}r{/Shift}{/Control}');
  await regenerate();
  expect(regenerateMessage).not.toHaveBeenCalled();
  useChatStore.setState({ chatView: 'conversation' });
  await regenerate();
  expect(regenerateMessage).toHaveBeenCalledExactlyOnceWith('reply');
});

test('showing the chat from outside of the window closes the search', async () => {
  const { screen } = await openShell([]);
  await userEvent.keyboard('{Control>}k{/Control}');
  const search = screen.getByRole('dialog', { name: 'Search' });
  await expect.element(search).toBeVisible();
  revealChat();
  await expect.element(search).not.toBeInTheDocument();
});

test('the page behind the settings is inert, and gets the focus back when they close', async () => {
  const { screen, row } = await openShell([conversation(1)]);
  row(1).element().focus();
  await userEvent.keyboard('{Control>},{/Control}');
  const settings = screen.getByRole('region', { name: 'Settings' });
  await expect.element(settings).toBeVisible();
  await vi.waitFor(() =>
    expect(screen.container.querySelectorAll('main[inert], .qv-sidebar-frame[inert]')).toHaveLength(2),
  );
  await userEvent.keyboard('{Escape}');
  await expect.element(settings).not.toBeInTheDocument();
  await expect.element(row(1)).toHaveFocus();
});

test('signing out with unsaved changes warns that they may be lost', async () => {
  const { screen } = await openShell([]);
  useUnsavedChangesStore.setState({ hasUnsavedChanges: true });
  onTestFinished(() => useUnsavedChangesStore.setState({ hasUnsavedChanges: false }));
  await screen.getByRole('button', { name: 'Mara' }).click();
  await screen.getByRole('menuitem', { name: 'Sign Out' }).click();
  await expect.element(screen.getByRole('dialog')).toHaveTextContent(/latest changes couldn't be saved/);
});
