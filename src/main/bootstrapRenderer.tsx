import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { loadCatalogue } from '../i18n/catalogues';
import { getLocale } from '../i18n/localeStore';
import { dropBrowserKeys } from './dropBrowserKeys';
import { dropStrayClicks } from './dropStrayClicks';
import { ignoreBrokenLinks } from './ignoreBrokenLinks';
import { limitBrowserMenu } from './limitBrowserMenu';
import { resolveWindowRoot } from './resolveWindowRoot';
import { restCaret } from './restCaret';

/** Fills the document with the root of its window. What fails after that is the root's own business. */
export async function bootstrapRenderer(): Promise<void> {
  limitBrowserMenu();
  dropBrowserKeys();
  dropStrayClicks();
  ignoreBrokenLinks();
  restCaret();
  const [WindowRoot] = await Promise.all([resolveWindowRoot(), loadCatalogue(getLocale())]);
  createRoot(rootElement()).render(
    <StrictMode>
      <WindowRoot />
    </StrictMode>,
  );
}

function rootElement(): HTMLElement {
  const element = document.getElementById('root');
  if (!element) throw new Error('The entry document has no #root element');
  return element;
}
