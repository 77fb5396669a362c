import { expect, test } from 'vitest';
import type { Catalogue } from './catalogues';
import { EN_TRANSLATIONS } from './en/catalogue';

const english: Catalogue = EN_TRANSLATIONS;
const translations = import.meta.glob<Catalogue>(['./*/catalogue.ts', '!./en/**'], {
  eager: true,
  import: 'catalogue',
});

// That no key is missing or unknown is checked by the compiler, see defineCatalogue.ts.
test.each(Object.entries(translations))(
  '%s fills, links and breaks its texts like the English ones',
  (_file, texts) => {
    const keys = Object.keys(texts);
    expect(keys.filter((key) => !texts[key]?.trim())).toEqual([]);
    expect(marksByKey(texts, keys)).toEqual(marksByKey(english, keys));
  },
);

test.each(Object.entries({ './en/catalogue.ts': english, ...translations }))(
  '%s has as many plural forms as its language',
  (file, texts) => {
    // Only numbers with a fraction, and those from a million on, have more.
    const rules = new Intl.PluralRules(file.split('/')[1]);
    const forms = new Set(Array.from({ length: 200 }, (_, count) => rules.select(count))).size;
    const counted = Object.entries(texts).filter(([, text]) => text.includes(' | '));
    expect(counted.filter(([, text]) => text.split(' | ').length !== forms)).toEqual([]);
  },
);

/** What a text, in each of its plural forms, must share with its English one, wherever the language puts it. */
function marksByKey(texts: Catalogue, keys: string[]) {
  return Object.fromEntries(keys.map((key) => [key, [...new Set(texts[key]?.split(' | ').map(marksOf))]]));
}

function marksOf(text: string): string {
  return (text.match(/\{\w+\}|\]\([^)]*\)|\*\*|\n/g) ?? []).sort().join(' ');
}
