/*
 * Checks which lens a panel position selects, with negative, fractional and NaN positions among
 * the cases, by looking for its name in the finished prompt.
 */
import { expect, test } from 'vitest';
import { buildCommitteePanelPrompt } from './committeePanelPrompt';

test.each([
  [0, 'Analytical architect'],
  [7, 'Skeptical reviewer'],
  [-2, 'Analytical architect'],
  [0.9, 'Analytical architect'],
  [Number.NaN, 'Analytical architect'],
])('member %d gets the lens "%s"', (index, lens) => {
  expect(buildCommitteePanelPrompt(index)).toContain(`\n\nComplementary lens:\n${lens}: `);
});
