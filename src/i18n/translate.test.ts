/*
 * Checks how texts are looked up and filled in: placeholders, plural forms, the fallback to
 * English and the compile-time checks of `t`. Most cases call `translate`, because its keys are
 * plain strings and can come from a table. The current language is state that the tests share, so
 * each test that needs another language sets it first, and a hook puts English back afterwards.
 */
import { afterEach, expect, test } from 'vitest';
import { registerLocale } from './catalogues';
import { setLocale } from './localeStore';
import { type TranslationParams, t, translate } from './translate';

// The first table and the file count test expect English texts without setting a language, so a
// language left over from another test would break them. The arrow function returns what
// `setLocale` returns, which lets Vitest wait for it if it is a promise.
afterEach(() => setLocale('en'));

// The third case guards the replacer function in `translate`. With a plain string as the
// replacement, `replaceAll` would read `$&` as the matched placeholder and `$'` as the text after
// it, so a user's name could change the sentence. The second case shows that a missing value
// leaves the placeholder visible and throws nothing.
test.each([
  ['fills a placeholder', 'desktop.update.available', { version: 2 }, 'Quorvanel 2 is available.'],
  ['keeps a placeholder without a value', 'desktop.update.available', {}, 'Quorvanel {version} is available.'],
  ['takes a value literally', 'welcome.greeting_named', { greeting: '$& \\1', name: "$'" }, "$& \\1, $'"],
  ['returns a key without a text', 'model_desc.unheard-of', {}, 'model_desc.unheard-of'],
])('translate %s', (_rule, key, params: TranslationParams, text) => {
  expect(translate(key, params)).toBe(text);
});

// Each row has a locale, a key, the counts and the expected texts in the same order. French uses
// the singular for 0. The string '1' consists of digits and counts as 1, but "1.000" doesn't match
// the digit pattern, becomes NaN and gets the last form; `Number('1.000')` would be 1 and give
// "Notiz". In Russian, 21 takes the first form and 22 the second, while 5 and 11 fall in a
// category that is neither "one" nor "few" and take the last. The English fallback in Japanese
// needs English plural rules, as Japanese ones would give "1 members".
test.each([
  ['en', 'notes.note_count', [0, 1, 2, '1'], ['0 notes', '1 note', '2 notes', '1 note']],
  ['fr', 'notes.note_count', [0, 1, 2], ['0 note', '1 note', '2 notes']],
  ['de', 'notes.note_count', [1, 1000, '1.000'], ['1 Notiz', '1000 Notizen', '1.000 Notizen']],
  ['ja', 'notes.note_count', [1, 2], ['1 件のノート', '2 件のノート']],
  // Japanese has no translation of this text.
  ['ja', 'messages.group.member_count', [1, 2], ['1 member', '2 members']],
  [
    'ru',
    'chat.collapse.summary',
    [1, 2, 5, 11, 21, 22],
    ['1 слово', '2 слова', '5 слов', '11 слов', '21 слово', '22 слова'].map((n) => `≈${n} · нажмите, чтобы развернуть`),
  ],
])('%s counts %s', async (locale, key, counts, texts) => {
  // `translate` is synchronous and reads the current language at the moment of the call, so the
  // switch has to be complete before the texts are built.
  await setLocale(locale);
  expect(counts.map((count) => translate(key, { count }))).toEqual(texts);
});

// Without a `count`, `pluralForm` takes the name of the first placeholder in the text, here `n`,
// and chooses the form by its value: 1 gives "file" and 2 gives "files".
test('the number in a text can have a name other than `count`', () => {
  expect([1, 2].map((n) => t('settings.storage.file_count', { n }))).toEqual(['1 file', '2 files']);
});

// The fallback works key by key: one missing text comes from English, while the rest of the
// language stays in use.
test('a text that the current language lacks is shown in English', () => {
  // Registers a catalogue with a single text, so that `common.cancel` is certain to be missing
  // from it.
  registerLocale('pt-BR', { 'common.close': 'Fechar' });
  // There is no `await` here, so the test also relies on the switch to a registered language
  // taking effect at once.
  setLocale('pt-BR');
  expect([t('common.close'), t('common.cancel')]).toEqual(['Fechar', 'Cancel']);
});

test('a wrong key or a missing parameter does not compile', () => {
  // @ts-expect-error no such key
  t('common.clse');
  // @ts-expect-error the text needs a version
  t('desktop.update.available');
  // @ts-expect-error the parameter has another name
  t('desktop.update.available', { number: 2 });
});
