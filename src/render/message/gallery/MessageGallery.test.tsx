/*
 * Draws the whole gallery in a real browser, once for each theme, and expects no accessibility
 * faults.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../theme/global.css';
import { accessibilityFaults } from '../../../kit/accessibilityFaults';
import { MessageGallery } from './MessageGallery';

afterEach(() => {
  // The attribute sits on the document, so it would outlast the test.
  delete document.documentElement.dataset.theme;
});

test.each(['light', 'dark'])('every kind of message is accessible in the %s theme', async (theme) => {
  document.documentElement.dataset.theme = theme;
  await page.viewport(1000, 800);
  const screen = await render(<MessageGallery />);
  await screen.getByRole('button', { name: 'Thought for 6.2s' }).first().click();
  await screen.getByRole('button', { name: 'Search pages' }).click();
  // The diagram's error appears later, so the check has to wait for it.
  await expect.element(screen.getByText("This diagram couldn't be rendered")).toBeVisible();
  expect(await accessibilityFaults()).toEqual([]);
});
