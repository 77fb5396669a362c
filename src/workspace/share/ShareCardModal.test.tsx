/*
 * Runs the share card dialog in a real browser against a stubbed desktop bridge.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { lastToast } from '../../foundation/lastToast.testing';
import { useShareCardStore } from '../../render/message/actions/shareCardStore';
import { ShareCardModal } from './ShareCardModal';

// The store outlives the rendered component, so an open card would leak into the next test.
afterEach(() => {
  useShareCardStore.getState().closeShareCard();
});

// The quote has two paragraphs, and a triple click selects just the first. The word is on the page
// twice, in the card and in the selectable text; last() picks the selectable one, which comes
// later in the document.
test('the card shows the selected text, and a failed copy to the clipboard is reported', async () => {
  const answer = { success: false, error: 'No clipboard' };
  vi.stubGlobal('desktopBridge', { copyImageToClipboard: async () => answer });
  const quote = 'Pack **wool** from [home](https://a.example) first.\n\nLeave the rest.';
  useShareCardStore.getState().openShareCard({ quote, question: null, modelProvider: 'openai', modelName: 'GPT' });
  const screen = await render(<ShareCardModal />);
  const shown = () => document.querySelector('.share-card-body')?.textContent;
  expect(shown()).toContain('Leave the rest.');
  await userEvent.tripleClick(screen.getByText('wool').last());
  await expect.poll(shown).toBe('Pack wool from home first.');

  await screen.getByRole('button', { name: 'Copy image' }).click();
  await expect.poll(() => lastToast()?.message).toBe("Couldn't export the image");
});
