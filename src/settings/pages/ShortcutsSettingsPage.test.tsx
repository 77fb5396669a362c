/*
 * Tests the page for keyboard shortcuts in a real browser, with real key presses. The first test
 * records shortcuts and resets one; the second replaces the desktop host with a fake one and
 * checks what the Quick Ask row shows and sends.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { installFakeHost } from '../../foundation/device/installFakeHost.testing';
import { getShortcutKeys, resetAllCustomShortcuts } from '../../shortcuts/customShortcuts';
import { ShortcutsSettingsPage } from './ShortcutsSettingsPage';

test('a key press becomes the new shortcut, with a warning if another one has the same keys', async () => {
  // Custom shortcuts are stored outside the page, so leftovers would change the keys expected
  // below.
  resetAllCustomShortcuts();
  const { getByRole, getByText } = await render(<ShortcutsSettingsPage />);
  // The pattern matches just the start, because the accessible name goes on with the keys, which
  // change during the test.
  const newConversation = getByRole('button', { name: /^New conversation/ });

  // Each of these keys has to cancel the recording and leave the default in place.
  for (const key of ['{Escape}', '{Tab}', '{Enter}']) {
    await newConversation.click();
    await userEvent.keyboard(key);
    await expect.element(newConversation).toHaveTextContent('Ctrl N');
  }
  await newConversation.click();
  await userEvent.keyboard('{Control>},{/Control}');
  await expect.element(getByText('This shortcut conflicts with: Open settings')).toBeVisible();
  // The conflict is a warning and does not prevent the shortcut from being saved.
  expect(getShortcutKeys('new-conversation')).toMatchObject({ key: ',', mod: true });

  await getByRole('button', { name: 'Reset to default' }).click();
  await expect.element(newConversation).toHaveTextContent('Ctrl N');
  await expect.element(getByText(/conflicts/)).not.toBeInTheDocument();
});

test('Quick Ask shows the keys that the desktop has assigned, and can be opened here if there are none', async () => {
  installFakeHost({ 'quick-ask:get-keys': () => ({ keys: 'Ctrl+Alt+Space', canAsk: false }) });
  const { getByText, unmount } = await render(<ShortcutsSettingsPage />);
  await expect.element(getByText('Space')).toBeVisible();
  // The row asks for its keys when it is mounted, so the page has to be rendered anew to ask the
  // second host.
  await unmount();

  const host = installFakeHost({ 'quick-ask:get-keys': () => ({ keys: null, canAsk: true }) });
  const { getByRole } = await render(<ShortcutsSettingsPage />);
  await getByRole('button', { name: 'Open: Quick Ask' }).click();
  expect(host.sent('quick-ask:open')).toHaveLength(1);
  await getByRole('button', { name: 'Set up shortcut: Quick Ask' }).click();
  expect(host.sent('quick-ask:ask-for-keys')).toHaveLength(1);
});
