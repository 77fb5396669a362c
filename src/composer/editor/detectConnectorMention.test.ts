import { expect, test } from 'vitest';
import { detectConnectorMention } from './detectConnectorMention';

test.each<[text: string, query: string | null]>([
  ['@|', ''],
  ['see @dri|', 'dri'],
  ['看@云|', '云'],
  ['me@home|', null],
  ['see @dri|ve', null],
  ['see @dri|, then', 'dri'],
  ['@two words|', null],
  [`@${'x'.repeat(48)}|`, 'x'.repeat(48)],
  [`@${'x'.repeat(49)}|`, null],
])('the mention at the caret of "%s" asks for %s', (marked, query) => {
  const caret = marked.indexOf('|');
  const mention = detectConnectorMention(marked.replace('|', ''), { from: caret, to: caret });
  expect(mention?.query ?? null).toBe(query);
});
