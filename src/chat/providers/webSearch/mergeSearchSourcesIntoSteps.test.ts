/*
 * Checks which search step receives new sources, one rule per row. Each row merges the pages "1"
 * and "2" into the given steps and compares the whole list, so a change to any other step would
 * fail too.
 */
import { expect, test } from 'vitest';
import type { WebSearchStep } from '../../../foundation/records/contentBlock';
import { mergeSearchSourcesIntoSteps } from './mergeSearchSourcesIntoSteps';

const page = (url: string) => ({ url, title: url, domain: url, faviconUrl: null, snippet: null });
const search = (query: string | undefined, ...urls: string[]): WebSearchStep => ({
  kind: 'search',
  status: 'running',
  query,
  sources: urls.map(page),
});
/**
 * Stands last in some rows, to show that sources skip it and go to the last search.
 */
const visit: WebSearchStep = { kind: 'browse', status: 'running', url: 'x' };

test.each<[rule: string, before: WebSearchStep[], query: string | undefined, after: WebSearchStep[]]>([
  [
    'are added to the search with their query',
    [search('a', '1'), search('b')],
    'a',
    [search('a', '1', '2'), search('b')],
  ],
  [
    'are added to the last search if none has their query',
    [search('a'), search('b'), visit],
    'c',
    [search('a'), search('b', '1', '2'), visit],
  ],
  ['set the query of a search without one', [search(undefined)], 'a', [search('a', '1', '2')]],
  ['start a search if there is none', [visit], undefined, [visit, search(undefined, '1', '2')]],
])('sources %s', (_rule, before, query, after) => {
  // In the first row, "1" is already known, so only "2" is added.
  expect(mergeSearchSourcesIntoSteps(before, [page('1'), page('2')], query)).toEqual(after);
});
