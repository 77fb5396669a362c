/*
 * Drives the picker through a fake host: messages open it, and the calls it sends back show what
 * it did. One long scenario covers going into a view and back, dismissing, reopening, selecting
 * and the tooltip. Its steps depend on each other, because each starts from the view and the
 * recorded calls that the one before left.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { installFakeHost } from '../../foundation/device/installFakeHost.testing';
import type { ModelDescriptor } from '../../foundation/records/model';
import { accessibilityFaults } from '../../kit/accessibilityFaults';
import { usePopupSession } from '../popup/popupSession';
import { ModelDropdownWindow } from './ModelDropdownWindow';

test('the picker works with the keyboard alone, and starts with its first view whenever it opens', async () => {
  const host = installFakeHost();
  // The first two are pinned below, so the main view lists them and `other` stays out of the quick
  // access rows.
  const ids = ['cloud-gpt-5.6-luna', 'cloud-claude-sonnet-4-6', 'other'];
  const catalog = ids.map((id) => ({ id, displayName: id, provider: 'openai', source: 'cloud' }));
  usePopupSession.setState({ catalog: catalog as ModelDescriptor[], pinnedModelIds: ids.slice(0, 2) });
  const screen = await render(<ModelDropdownWindow />);
  const open = async (modelId: string) => {
    // Forgets earlier calls, so every count after an opening starts at zero.
    host.invoke.mockClear();
    host.send('model-dropdown:set-current', modelId);
    await expect.element(screen.getByRole('button', { name: modelId })).toHaveAttribute('aria-current', 'true');
    // The host shows the window after this call.
    expect(host.sent('model-dropdown:resize')).toHaveLength(1);
  };
  await open('cloud-claude-sonnet-4-6');
  expect(await accessibilityFaults(screen.container)).toEqual([]);

  await userEvent.keyboard('{End}{ArrowRight}');
  await expect.element(screen.getByText('Quorvanel Cloud')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('button', { name: 'More cloud models' })).toBeVisible();
  // The first Escape only went back to the main view. The second one, pressed there, dismisses the
  // window.
  expect(host.sent('model-dropdown:dismiss')).toHaveLength(0);
  await userEvent.keyboard('{Escape}');
  expect(host.sent('model-dropdown:dismiss')).toHaveLength(1);

  // Leaves the cloud view open on purpose: the next opening has to return to the main view, or the
  // arrow keys below wouldn't reach the second pinned model.
  await userEvent.keyboard('{End}{ArrowRight}');
  await open('cloud-gpt-5.6-luna');
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  expect(host.sent('model-dropdown:select')).toEqual(['cloud-claude-sonnet-4-6']);

  await screen.getByRole('button', { name: 'cloud-gpt-5.6-luna' }).hover();
  // Only the last call counts: another model may have been under the pointer before.
  const description = expect.stringContaining('GPT-5.6 Luna');
  await vi.waitFor(() => expect(host.sent('model-tooltip:show').at(-1)).toMatchObject({ description }));
});
