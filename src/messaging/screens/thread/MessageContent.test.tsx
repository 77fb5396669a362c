/*
 * Checks that the sticker catalogue matches the bundled images, and that copying uses the full
 * text of a message.
 */
import { expect, test } from 'vitest';
import { STICKER_CATALOG } from '../../stickers';
import { stickerUrl, wholeText } from './MessageContent';

test('every sticker has an image', async () => {
  // Without a file the URL is undefined, the image can't be loaded, and decode rejects, which
  // fails the test.
  const pictures = STICKER_CATALOG.map(({ sticker_id: id }) => Object.assign(new Image(), { src: stickerUrl(id) }));
  await Promise.all(pictures.map((picture) => picture.decode()));
  expect(pictures.every(({ naturalWidth }) => naturalWidth > 0)).toBe(true);
});

test('a long message is copied as a whole', () => {
  // 20 characters repeated 500 times make 10,000, far more than the shortened fallback that must
  // not be returned.
  const text = 'Flour, water, salt. '.repeat(500);
  const part = { id: 'p1', type: 'rich_text', version: 1, fallback: 'Flour…', payload: { text, entities: [] } };
  expect(wholeText({ schema_version: 1, fallback_text: 'Flour…', parts: [part] })).toBe(text);
});
