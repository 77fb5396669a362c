/*
 * Follows a thinking block through its views in a real browser. Rerendering the same component
 * with new facts plays the part of a stream, so the state of the opened view is kept between the
 * steps.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import type { ThinkingContentBlock } from '../../foundation/records/contentBlock';
import { ThinkingBlock } from './ThinkingBlock';

/**
 * Describes finished thoughts without text or duration, unless a test overrides that.
 */
const block = (facts: Partial<ThinkingContentBlock>): ThinkingContentBlock => ({
  type: 'thinking',
  blockId: 'a',
  text: '',
  isStreaming: false,
  durationMs: 0,
  ...facts,
});
/**
 * Forty paragraphs, numbered 0 to 39, are taller than both the live window and the peek.
 */
const LONG = Array.from({ length: 40 }, (_, line) => `Thought ${line}.`).join('\n\n');

test('thoughts can be read while they stream, collapse at the end and open again', async () => {
  const screen = await render(<ThinkingBlock block={block({ isStreaming: true })} />);
  const header = screen.getByRole('button', { name: 'Thinking…' });
  // Opens the block before it has any text. The window then appears with the first words.
  await header.click();
  await screen.rerender(<ThinkingBlock block={block({ isStreaming: true, text: LONG })} />);
  const latest = screen.getByText('Thought 39.').element().getBoundingClientRect();
  const view = screen.container.querySelector('.qv-thinking-window')?.getBoundingClientRect();
  // The component's `LIVE_WINDOW_PX` has the same value. The newest paragraph must end inside the
  // window, with 1 px left for rounding.
  expect(view?.height).toBe(110);
  expect(latest.bottom).toBeLessThanOrEqual((view?.bottom ?? 0) + 1);
  await expect.element(screen.getByText(/^· \d+s$/)).toBeVisible();

  await screen.rerender(<ThinkingBlock block={block({ text: LONG, durationMs: 4200 })} />);
  // Nobody clicked: the end of the stream alone closes the live window.
  await expect.element(screen.getByText('Thought 39.')).not.toBeInTheDocument();
  await screen.getByRole('button', { name: 'Thought for 4.2s' }).click();
  await screen.getByRole('button', { name: 'Show more' }).click();
  expect(screen.getByText('Thought 39.').element().getBoundingClientRect().top).toBeGreaterThan(300);
  await screen.getByRole('button', { name: 'Show less' }).click();
  await expect.element(screen.getByRole('button', { name: 'Show more' })).toBeInTheDocument();
});

test('thoughts that were cut off keep their look', async () => {
  // The bold mark is never closed. The exact match below fails if the asterisks are shown as text.
  const screen = await render(<ThinkingBlock block={block({ text: 'It is **surely' })} isCutOff />);
  await screen.getByRole('button', { name: /Thought for/ }).click();
  await expect.element(screen.getByText('surely', { exact: true })).toBeVisible();
});

test('short thoughts open completely, and without any there is nothing to open', async () => {
  const screen = await render(<ThinkingBlock block={block({ text: 'Hm.' })} />);
  await screen.getByRole('button', { name: 'Thought for 0.0s' }).click();
  await expect.element(screen.getByText('Done')).toBeVisible();
  expect(screen.getByRole('button', { name: 'Show more' }).query()).toBeNull();

  await screen.rerender(<ThinkingBlock block={block({})} />);
  await expect.element(screen.getByRole('button')).toBeDisabled();
});
