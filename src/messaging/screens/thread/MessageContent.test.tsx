import { expect, test } from 'vitest';
import { STICKER_CATALOG } from '../../stickers';
import { stickerUrl } from './MessageContent';

test('every sticker has its picture', async () => {
  const pictures = STICKER_CATALOG.map(({ sticker_id: id }) => Object.assign(new Image(), { src: stickerUrl(id) }));
  await Promise.all(pictures.map((picture) => picture.decode()));
  expect(pictures.every(({ naturalWidth }) => naturalWidth > 0)).toBe(true);
});
