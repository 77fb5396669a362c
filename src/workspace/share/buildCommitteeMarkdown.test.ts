/*
 * Compares the whole Markdown text of one comparison, once without and once with the synthesis, so
 * that a change to a blank line or separator fails too.
 */
import { expect, test } from 'vitest';
import { buildCommitteeMarkdown } from './buildCommitteeMarkdown';

test('a comparison keeps the line breaks of its answers, and contains the synthesis only on request', () => {
  const answer = (name: string, content: string) => ({ provider: 'openai', name, content });
  // The line break in the question becomes a space, while the blank line inside the first answer
  // stays.
  const comparison = {
    question: 'Which\ncheese? ',
    models: [answer('A', 'Gouda.\n\nOr Brie.\n'), answer('B', 'Feta.')],
    synthesis: answer('C', 'Cheese.'),
  };
  const labels = { kicker: '2 models', synthesis: 'Synthesis', footer: 'Made here' };
  const answers = '# Which cheese?\n\n> 2 models\n\n## A\n\nGouda.\n\nOr Brie.\n\n## B\n\nFeta.\n\n';
  const end = '---\n\nMade here\n';
  expect(buildCommitteeMarkdown(comparison, false, labels)).toBe(answers + end);
  expect(buildCommitteeMarkdown(comparison, true, labels)).toBe(`${answers}## Synthesis · C\n\nCheese.\n\n${end}`);
});
