/*
 * Checks how descriptions are split into links and text, and that the catalog has no model without
 * one.
 */
import { expect, test } from 'vitest';
import { MODEL_CATALOG } from '../../../chat/models/modelCatalog';
import { getModelDescription, tokenizeModelDescription } from './modelDescription';

test('finds the links of a description', () => {
  // Adjacent links get no empty text between them, and brackets without a URL stay text.
  expect(tokenizeModelDescription('By [A](https://a.b)[B](https://b.c) and [nobody].')).toEqual([
    { type: 'text', value: 'By ' },
    { type: 'link', text: 'A', url: 'https://a.b' },
    { type: 'link', text: 'B', url: 'https://b.c' },
    { type: 'text', value: ' and [nobody].' },
  ]);
  expect(tokenizeModelDescription('')).toEqual([]);
});

test('describes every model that ships with the app', () => {
  // Comparing the filtered list with [] makes a failure show which models lack a description.
  expect(MODEL_CATALOG.filter(({ id }) => getModelDescription(id) === null)).toEqual([]);
  expect(getModelDescription('cloud-gpt-5.6-luna')).toContain('GPT-5.6 Luna');
  expect(getModelDescription('no-such-model')).toBeNull();
});
