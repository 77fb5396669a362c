import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { showToast, useToastStore } from '../../foundation/toastStore';
import { ToastHost } from '../../shell/ToastHost';
import { accessibilityFaults } from '../accessibilityFaults';
import { Gallery } from './Gallery';

afterEach(() => {
  useToastStore.getState().dismiss();
  delete document.documentElement.dataset.theme;
});

test.each(['light', 'dark'])('every piece of the kit is accessible in the %s theme', async (theme) => {
  document.documentElement.dataset.theme = theme;
  const screen = await render(
    <>
      <Gallery />
      <ToastHost />
    </>,
  );
  showToast('Export failed', 'error', { action: { label: 'Retry', onClick: () => {} }, durationMs: 60_000 });
  await expect.element(screen.getByRole('button', { name: 'Retry' }).last()).toBeVisible();
  expect(await accessibilityFaults()).toEqual([]);

  await screen.getByRole('button', { name: 'Open menu' }).click();
  await expect.element(screen.getByRole('menuitem', { name: 'Delete' }).last()).toBeVisible();
  expect(await accessibilityFaults()).toEqual([]);

  await userEvent.keyboard('{Escape}');
  await screen.getByRole('button', { name: 'Sign out' }).click();
  await expect.element(screen.getByRole('dialog', { name: 'Sign Out' })).toBeVisible();
  expect(await accessibilityFaults()).toEqual([]);
});
