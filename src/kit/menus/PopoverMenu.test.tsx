/*
 * Tests the popover menu in a browser, with its real styles, since positions and focus are part of
 * what is checked. One example stacks a submenu on a menu on a dialog, which shows which layer a
 * press or an Escape reaches. A second one covers a menu that puts the focus in its own field and
 * gets no label from its caller.
 */
import { useRef, useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { Dialog } from '../dialogs/Dialog';
import { PopoverMenu } from './PopoverMenu';
import { PopoverMenuItem } from './PopoverMenuItem';

const rename = vi.fn();
const archive = vi.fn();

/** A menu with a submenu, opened from a button inside a dialog. */
function Example({ onDialogClose }: { onDialogClose: () => void }) {
  const [isOpen, setIsOpen] = useState(false);
  const [isSubmenuOpen, setIsSubmenuOpen] = useState(false);
  const trigger = useRef<HTMLButtonElement>(null);
  // The submenu is rendered as a sibling of the menu, not inside it. Only its anchor, a row of the
  // menu, ties the two together.
  const submenuRow = useRef<HTMLDivElement>(null);
  return (
    <Dialog label="Conversation" onClose={onDialogClose}>
      <button ref={trigger} type="button" onClick={() => setIsOpen(!isOpen)}>
        Menu
      </button>
      <p>Text</p>
      {isOpen && (
        <PopoverMenu anchorEl={trigger.current} ariaLabel="Actions" onClose={() => setIsOpen(false)}>
          <PopoverMenuItem label="Rename" onClick={rename} />
          <PopoverMenuItem label="Archive" onClick={archive} disabled />
          <PopoverMenuItem ref={submenuRow} label="Move" hasSubmenu onClick={() => setIsSubmenuOpen(true)} />
        </PopoverMenu>
      )}
      {isSubmenuOpen && (
        <PopoverMenu anchorEl={submenuRow.current} ariaLabel="Projects" onClose={() => setIsSubmenuOpen(false)}>
          <PopoverMenuItem label="Thesis" />
        </PopoverMenu>
      )}
    </Dialog>
  );
}

/**
 * Negative if the two overlap.
 */
function gapBetween(upper: Element, lower: Element): number {
  return lower.getBoundingClientRect().top - upper.getBoundingClientRect().bottom;
}

// Both mocks are shared by the tests of this module, so calls counted in one would otherwise carry
// over to the next.
beforeEach(() => {
  rename.mockReset();
  archive.mockReset();
});

test('a menu closes on a press outside it or on its button, not on one inside it or its submenu', async () => {
  const screen = await render(<Example onDialogClose={vi.fn()} />);
  const menu = screen.getByRole('menu', { name: 'Actions' });
  const trigger = screen.getByRole('button', { name: 'Menu' });

  await trigger.click();
  // Polled because a rectangle is only a snapshot and the menu may not have its final place yet.
  // Rounded because positions can be fractions of a pixel.
  await expect.poll(() => Math.round(gapBetween(trigger.element(), menu.element()))).toBe(4);
  // `force` is there to deliver the click although the row has `aria-disabled`. The row swallows
  // it, so `archive` isn't called and the menu stays.
  await screen.getByRole('menuitem', { name: 'Archive' }).click({ force: true });
  await screen.getByRole('menuitem', { name: 'Move' }).click();
  await screen.getByRole('menuitem', { name: 'Thesis' }).click();
  await expect.element(menu).toBeVisible();
  expect(archive).not.toHaveBeenCalled();

  // The button toggles. If its press had already closed the menu as a press outside, the click
  // would find `isOpen` false and open the menu again.
  await trigger.click();
  await expect.element(menu).not.toBeInTheDocument();

  await trigger.click();
  await screen.getByText('Text').click();
  await expect.element(menu).not.toBeInTheDocument();
});

test('the keyboard reaches every enabled row, and Escape closes one layer at a time', async () => {
  const onDialogClose = vi.fn();
  const screen = await render(<Example onDialogClose={onDialogClose} />);
  const trigger = screen.getByRole('button', { name: 'Menu' });
  // The keys below go to whatever has the focus, so the button must have it before Enter is
  // pressed.
  await expect.element(trigger).toHaveFocus();

  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('menuitem', { name: 'Rename' })).toHaveFocus();
  // A row doesn't close its menu by itself, so the focus is still on "Rename" for the Tab that
  // follows.
  await userEvent.keyboard(' ');
  expect(rename).toHaveBeenCalledOnce();

  // "Archive" lies between the two rows but is disabled, so it is passed over.
  await userEvent.keyboard('{Tab}');
  await expect.element(screen.getByRole('menuitem', { name: 'Move' })).toHaveFocus();
  // "Move" is the last row: the arrow keys wrap around, down to the first row and up to the last
  // again.
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(screen.getByRole('menuitem', { name: 'Rename' })).toHaveFocus();
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(screen.getByRole('menuitem', { name: 'Move' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('menuitem', { name: 'Thesis' })).toHaveFocus();

  // Three layers are open, so three presses are needed: the first closes the submenu, the second
  // the menu, and only the third reaches the dialog.
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('menuitem', { name: 'Move' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(trigger).toHaveFocus();
  expect(onDialogClose).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(onDialogClose).toHaveBeenCalledOnce();
});

function MenuWithField() {
  // The button itself is the state: it serves as the anchor, and null means that the menu is
  // closed.
  const [anchor, setAnchor] = useState<Element | null>(null);
  return (
    <>
      <button type="button" onClick={(event) => setAnchor(event.currentTarget)}>
        Emoji
      </button>
      {anchor && (
        <PopoverMenu anchorEl={anchor} role="dialog" onClose={() => setAnchor(null)}>
          {/* biome-ignore lint/a11y/noAutofocus: search fields in menus do the same */}
          <input autoFocus />
        </PopoverMenu>
      )}
    </>
  );
}

test('a menu that focuses its own text field also restores the focus, and is named after its button', async () => {
  const screen = await render(<MenuWithField />);
  await screen.getByRole('button').click();
  // No `ariaLabel` is passed, so the name "Emoji" can only come from the text of the anchor.
  await expect.element(screen.getByRole('dialog', { name: 'Emoji' })).toBeVisible();
  await expect.element(screen.getByRole('textbox')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('button')).toHaveFocus();
});
