import { expect, test } from 'vitest';
import { EN_TRANSLATIONS } from './catalogue';

// The catalogue is spread together from the family files: a forgotten file loses its texts,
// and a key that stands in two files silently takes the later text.
test('the catalogue holds every text of every family once', () => {
  const files = import.meta.glob<Record<string, Record<string, string>>>(['./*.ts', '!./catalogue*.ts'], {
    eager: true,
  });
  const keys = Object.values(files).flatMap((exports) => Object.values(exports).flatMap(Object.keys));
  expect(Object.keys(EN_TRANSLATIONS).sort()).toEqual(keys.sort());
});
