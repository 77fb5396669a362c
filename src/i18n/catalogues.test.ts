import { expect, test } from 'vitest';
import type { Catalogue } from './catalogues';
import { EN_TRANSLATIONS } from './en/catalogue';

const english: Catalogue = EN_TRANSLATIONS;
const translations = import.meta.glob<Catalogue>(['./*/catalogue.ts', '!./en/**'], {
  eager: true,
  import: 'catalogue',
});

// The compiler checks that no key is missing or unknown, see defineCatalogue.ts.
test.each(Object.entries(translations))(
  '%s has the same placeholders, links and line breaks as the English texts',
  (_file, texts) => {
    const keys = Object.keys(texts);
    expect(keys.filter((key) => !texts[key]?.trim())).toEqual([]);
    expect(marksByKey(texts, keys)).toEqual(marksByKey(english, keys));
  },
);

test.each(Object.entries({ './en/catalogue.ts': english, ...translations }))(
  '%s has as many plural forms as its language',
  (file, texts) => {
    // Numbers below 200 are enough: only fractions and numbers from a million on have more forms.
    const rules = new Intl.PluralRules(file.split('/')[1]);
    const forms = new Set(Array.from({ length: 200 }, (_, count) => rules.select(count))).size;
    const counted = Object.entries(texts).filter(([, text]) => text.includes(' | '));
    expect(counted.filter(([, text]) => text.split(' | ').length !== forms)).toEqual([]);
  },
);

/**
 * Returns the marks that each text must share with the English one, in any order: placeholders, link targets, `**` and
 * line breaks. The number of plural forms may differ.
 */
function marksByKey(texts: Catalogue, keys: string[]) {
  return Object.fromEntries(keys.map((key) => [key, [...new Set(texts[key]?.split(' | ').map(marksOf))]]));
}

function marksOf(text: string): string {
  return (text.match(/\{\w+\}|\]\([^)]*\)|\*\*|\n/g) ?? []).sort().join(' ');
}
