/*
 * Checks how the app picks its start language and how it switches languages while running. The
 * first two tables cover the start: the system's preferred languages, then a stored choice that
 * can override them. The other tests drive setLocale and read the result back through getLocale, a
 * rendered component, the document and the next start. They share the page's storage and current
 * language, so each test relies on the reset that runs after the one before it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { detectSystemLocale } from '../../common/locales';
import { loadCatalogue, registerLocale } from './catalogues';
import { chooseStartLocale } from './currentLocale';
import { getLocale, setLocale, useLocale } from './localeStore';

// With spy: true the module keeps its real behaviour while its exports become spies, so one test
// can replace a single loadCatalogue call and the others still use the real catalogues.
vi.mock('./catalogues', { spy: true });
// Makes pt-BR a known code for setLocale. It has one text, which is all that CloseLabel needs.
registerLocale('pt-BR', { 'common.close': 'Fechar' });

// The order matters: setLocale keeps its choice for the next start, so clearing storage first
// would leave the reset's own 'en' behind as a stored choice.
afterEach(() => {
  setLocale('en');
  localStorage.clear();
});

// Preferences are tried in order, and a region can fall back to its language: pt-BR finds nothing,
// so fr-CA gives fr. With pt-BR alone the result is en, although pt-BR is registered above, so
// registering a locale does not make it a system match. zh-TW matches exactly, whereas zh-Hant-TW
// ends up at zh-CN.
test.each([
  { preferred: ['zh-TW'], locale: 'zh-TW' },
  { preferred: ['zh-Hant-TW'], locale: 'zh-CN' },
  { preferred: ['pt-BR', 'fr-CA'], locale: 'fr' },
  { preferred: ['pt-BR'], locale: 'en' },
])('a system that prefers $preferred gets $locale', ({ preferred, locale }) => {
  vi.spyOn(navigator, 'languages', 'get').mockReturnValue(preferred);
  expect(detectSystemLocale()).toBe(locale);
});

// A stored code wins only if it is known. The unknown 'tlh' and the empty string both count as no
// choice, so the system's de-AT decides and gives de.
test.each([
  { stored: 'pt-BR', locale: 'pt-BR' },
  { stored: 'tlh', locale: 'de' },
  { stored: '', locale: 'de' },
])('with $stored stored, a German system starts in $locale', ({ stored, locale }) => {
  vi.spyOn(navigator, 'languages', 'get').mockReturnValue(['de-AT']);
  localStorage.setItem('quorvanel-locale', stored);
  expect(chooseStartLocale()).toBe(locale);
});

test('a change of language updates the views and the document, and is kept for the next start', async () => {
  const screen = await render(<CloseLabel />);
  setLocale('pt-BR');
  // Retries until the text appears, which leaves React time to render after the store has notified
  // its subscribers.
  await expect.element(screen.getByText('Fechar')).toBeVisible();
  expect([document.documentElement.lang, chooseStartLocale()]).toEqual(['pt-BR', 'pt-BR']);
});

test('a language that takes long to load does not replace a later choice', async () => {
  let finishLoading = () => {};
  // Replaces only the next load, the one for 'de', with a promise that stays pending until
  // finishLoading is called. This fixes the order of events without timers.
  vi.mocked(loadCatalogue).mockReturnValueOnce(new Promise((resolve) => (finishLoading = resolve)));
  const firstChoice = setLocale('de');
  // setLocale('de') is still waiting for its texts, so the language in use has not changed yet.
  expect(getLocale()).toBe('en');
  setLocale('pt-BR');
  // The 'de' load ends after pt-BR was chosen. setLocale then finds that lastChoice is no longer
  // 'de' and returns without writing it, and awaiting firstChoice makes sure that this has
  // happened before the check.
  finishLoading();
  await firstChoice;
  expect(getLocale()).toBe('pt-BR');
});

test('a language without a catalogue becomes English, with a warning', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  // Moves away from English first, so that the 'en' expected below proves a change and not just
  // the starting state.
  setLocale('pt-BR');
  // Codes are compared whole, so 'pt' does not match the registered 'pt-BR'. The fallback 'en' is
  // also what gets kept for the next start.
  setLocale('pt');
  expect([getLocale(), chooseStartLocale()]).toEqual(['en', 'en']);
  expect(warn).toHaveBeenCalledWith('[i18n] Locale "pt" not found, falling back to "en"');
});

/**
 * Gets t through useLocale because the hook's subscription is what renders the label again after
 * setLocale.
 */
function CloseLabel() {
  return <p>{useLocale().t('common.close')}</p>;
}
