/*
 * Drives the "Move to project" row with the keyboard against the real chat store. `Example` puts
 * the row in an open menu, and the single test moves a conversation to an existing project and
 * then to a new one.
 */
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { useChatStore } from '../../chat/chatStore';
import { installFakeHost } from '../../foundation/device/installFakeHost.testing';
import type { Conversation } from '../../foundation/records/conversation';
import type { Project } from '../../foundation/records/project';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { MoveToProjectItem } from './MoveToProjectItem';

const initialChat = useChatStore.getState();
beforeEach(() => void installFakeHost());
afterEach(() => useChatStore.setState(initialChat, true));

/**
 * Only records the calls, so the menu stays open after a move and the test can go on in it. It
 * isn't reset either, which is why the count goes from 1 to 2.
 */
const onClose = vi.fn();

function Example() {
  // Kept in state rather than in a ref, so that the menu renders once the button exists.
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  // Subscribes to the store, so the row gets the new `projectId` after each move.
  const conversation = useChatStore((state) => state.conversations[0]);
  return (
    <>
      <button ref={setAnchor} type="button">
        Anchor
      </button>
      {anchor && conversation && (
        <PopoverMenu anchorEl={anchor} onClose={onClose}>
          <MoveToProjectItem conversation={conversation} onClose={onClose} />
        </PopoverMenu>
      )}
    </>
  );
}

test('a conversation can be moved to another project, or to a new one, with the keyboard', async () => {
  // `deletedAt` has to be null explicitly, because the component compares with `=== null` and
  // would drop a project where it's undefined.
  const project = (id: string, more: Partial<Project> = {}) => ({ id, name: id, deletedAt: null, ...more }) as Project;
  useChatStore.setState({
    conversations: [{ id: 'c', title: 'Thread', projectId: 'Thesis' } as Conversation],
    projects: [project('Thesis'), project('Garden'), project('Gone', { deletedAt: '2026-01-01T00:00:00.000Z' })],
  });
  const projectId = () => useChatStore.getState().conversations[0]?.projectId;
  await render(<Example />);
  const item = (name: string) => page.getByRole('menuitem', { name });
  // Opens the submenu from its row; the focus then lands on the first item.
  const open = async () => {
    (item('Move to project').element() as HTMLElement).focus();
    await userEvent.keyboard('{ArrowRight}');
    await expect.element(item('New project…')).toHaveFocus();
  };

  // Hovering opens the list, but doesn't move the focus.
  await item('Move to project').hover();
  await expect.element(item('New project…')).toBeVisible();
  await open();
  const current = page.getByRole('menuitemradio', { name: 'Thesis', checked: true });
  await expect.element(current).toHaveAttribute('aria-disabled', 'true');
  await expect.element(page.getByText('Gone')).not.toBeInTheDocument();
  // The focus is on the first item, so ArrowUp wraps around to the last one. That's "Garden", as
  // the deleted "Gone" isn't listed.
  await userEvent.keyboard('{ArrowUp}{Enter}');
  expect(projectId()).toBe('Garden');
  expect(onClose).toHaveBeenCalledOnce();

  // ArrowLeft closes just the submenu and returns the focus to its row.
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(item('Move to project')).toHaveFocus();
  await expect.element(item('New project…')).not.toBeInTheDocument();

  await open();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('textbox', { name: 'Project name' })).toHaveFocus();
  // The spaces around the name check the trimming: the project is looked up as "Novel" below.
  await userEvent.keyboard(' Novel {Enter}');
  // Creating a project is asynchronous, so the second call has to be awaited.
  await expect.poll(() => onClose.mock.calls.length).toBe(2);
  const novel = useChatStore.getState().projects.find(({ name }) => name === 'Novel');
  expect(projectId()).toBe(novel?.id);
});
