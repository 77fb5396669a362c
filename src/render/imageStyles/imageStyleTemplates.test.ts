/*
 * Checks the finished styles from three sides: the shape of their prompts, the lookup by id, and
 * the block that the composer makes from a style. The expected values are exact numbers and
 * positions, so edits to the style texts or their order can fail here without any change in logic.
 */
import { expect, test } from 'vitest';
import { buildImageStylePromptBlock } from '../../composer/context/buildImageStylePromptBlock';
import { t } from '../../i18n/translate';
import { FEATURED_IMAGE_STYLE_TEMPLATES, findImageStyleTemplate, IMAGE_STYLE_TEMPLATES } from './imageStyleTemplates';

test('the prompt of every style has five paragraphs and names its aspect ratio', () => {
  for (const { directive, aspectRatio } of IMAGE_STYLE_TEMPLATES) {
    // Five paragraphs have four blank lines between them. A blank line within a treatment would
    // give six parts.
    expect(directive.split('\n\n')).toHaveLength(5);
    expect(directive).toContain(`Prefer a ${aspectRatio} composition`);
    // The limits count characters of the whole prompt, including the sentences shared by all
    // styles. A change to a shared sentence therefore moves every style at once.
    expect(directive.length).toBeGreaterThanOrEqual(1513);
    expect(directive.length).toBeLessThanOrEqual(1653);
  }
});

test('styles are found by their id, including those that are no longer offered', () => {
  // `toBe` compares identity, so the lookup has to return the very object from the list and not a
  // copy. Inserting a style before this one shifts the index.
  expect(findImageStyleTemplate('neon_rain_cinema')).toBe(IMAGE_STYLE_TEMPLATES[24]);
  expect(findImageStyleTemplate('bloom')).toMatchObject({ aspectRatio: '4:5', category: 'photo-transformation' });
  // An id without a style gives null instead of throwing, and callers have to handle that.
  expect(findImageStyleTemplate('')).toBeNull();
  expect(FEATURED_IMAGE_STYLE_TEMPLATES.at(-1)?.id).toBe('rainy_night_car_snapshot');
});

test.each([
  { id: 'travel_archive_editorial', lineCount: 10, imageAspectRatio: '2:3' },
  { id: 'bloom', lineCount: 2, imageAspectRatio: '4:5' },
])('the prompt block of $id covers the whole text', ({ id, ...facts }) => {
  const template = findImageStyleTemplate(id);
  // Fails with a clear message if the id is gone, and narrows the type so that the spread below
  // compiles.
  if (!template) throw new Error(`There is no style "${id}"`);
  const { text, block } = buildImageStylePromptBlock({ ...template, label: t(template.labelKey) }, true);
  expect(text).toBe(`[Image style]\n${template.directive}`);
  // Ten lines for the first style: one for the heading, five paragraphs and the four blank lines
  // between them. The directive of 'bloom' is a single line, so heading and text make two. `start`
  // and `end` span the heading too.
  expect(block).toMatchObject({ ...facts, start: 0, end: text.length, imageStyleId: id, imageReferenceCount: 1 });
});
