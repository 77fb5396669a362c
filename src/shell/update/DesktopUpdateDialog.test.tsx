/*
 * Drives the dialog and the sidebar entry through a fake host, which sends updater states as
 * events and records the calls that the buttons make. The first test is one long sequence: each
 * step builds on the state that the previous event left in the shared store.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import type { UpdateState } from '../../../common/bridge/bridgeTypes';
import { checkForDesktopUpdate } from '../../foundation/desktopUpdateStore';
import { installFakeHost } from '../../foundation/device/installFakeHost.testing';
import { DesktopUpdateDialog } from './DesktopUpdateDialog';
import { DesktopUpdateSidebarEntry } from './DesktopUpdateSidebarEntry';
import { formatUpdateBytes } from './describeUpdate';

const state = (phase: UpdateState['phase'], more: Partial<UpdateState> = {}) => ({
  supported: true,
  phase,
  currentVersion: '0.2.4',
  availableVersion: '0.3.0',
  ...more,
});

test('the dialog follows the updater from its announcement to the restart', async () => {
  // Without a bridge there is no host to ask, so the check reports a failure instead of throwing.
  window.desktopBridge = undefined;
  expect(await checkForDesktopUpdate()).toEqual({ success: false, errorCode: 'unknown' });

  const host = installFakeHost();
  const screen = await render(
    <>
      <DesktopUpdateSidebarEntry />
      <DesktopUpdateDialog />
    </>,
  );
  const dialog = screen.getByRole('dialog', { name: 'Quorvanel update' });
  host.send('desktop-update:open');
  await expect.element(dialog).toHaveTextContent('Updates are available in an installed macOS build.');
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();

  host.send('desktop-update:state-changed', state('available'));
  await screen.getByRole('button', { name: 'Update available' }).click();
  await dialog.getByRole('button', { name: 'Download update' }).click();
  expect(host.desktopUpdate.download).toHaveBeenCalledOnce();

  host.send(
    'desktop-update:state-changed',
    state('downloading', { percent: 99.6, transferredBytes: 0, totalBytes: 52_428_800 }),
  );
  // 99.6 is rounded to 100.
  await expect.element(dialog.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '100');
  // The sizes appear only as a pair, so the total stays hidden while nothing has been transferred.
  await expect.element(dialog).not.toHaveTextContent('50 MB');
  // A version of 81 characters and an unknown phase are both expected to be ignored, so the
  // progress bar of the last valid state remains. The cast below only satisfies the type check.
  host.send('desktop-update:state-changed', { ...state('idle'), currentVersion: 'x'.repeat(81) });
  host.send('desktop-update:state-changed', { ...state('idle'), phase: 'paused' as 'idle' });
  await expect.element(dialog.getByRole('progressbar')).toBeVisible();

  host.send('desktop-update:state-changed', state('error', { errorCode: 'download' }));
  await dialog.getByRole('button', { name: 'Try again' }).click();
  expect(host.desktopUpdate.download).toHaveBeenCalledTimes(2);
  // The failed state still names an available version, so the retry downloads again without a new
  // check.
  expect(host.desktopUpdate.check).not.toHaveBeenCalled();

  host.send('desktop-update:state-changed', state('downloaded'));
  await dialog.getByRole('button', { name: 'Restart' }).click();
  await vi.waitFor(() => expect(host.desktopUpdate.restart).toHaveBeenCalledOnce());
});

// Units are multiples of 1,024: 1,500,000 / 1,048,576 is about 1.43, which reads as "1.4 MB".
test.each([
  [undefined, ''],
  [700_000, '684 KB'],
  [1_500_000, '1.4 MB'],
  [52_428_800, '50 MB'],
])('%s bytes read as "%s"', (bytes, text) => {
  expect(formatUpdateBytes(bytes)).toBe(text);
});
