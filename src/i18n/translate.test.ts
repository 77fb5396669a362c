import { afterEach, expect, test } from 'vitest';
import { registerLocale } from './catalogues';
import { setLocale } from './localeStore';
import { type TranslationParams, t, translate } from './translate';

afterEach(() => setLocale('en'));

test.each([
  ['fills a placeholder', 'desktop.update.available', { version: 2 }, 'Quorvanel 2 is available.'],
  ['keeps a placeholder without a value', 'desktop.update.available', {}, 'Quorvanel {version} is available.'],
  ['takes a value literally', 'welcome.greeting_named', { greeting: '$& \\1', name: "$'" }, "$& \\1, $'"],
  ['gives back a key without a text', 'model_desc.unheard-of', {}, 'model_desc.unheard-of'],
])('translate %s', (_rule, key, params: TranslationParams, text) => {
  expect(translate(key, params)).toBe(text);
});

test('a text that the current language lacks is English', () => {
  registerLocale('pt-BR', { 'common.close': 'Fechar' });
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
