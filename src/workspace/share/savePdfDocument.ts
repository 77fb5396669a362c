import { pageFontFaces } from '../../composer/capture/pageStyleRules';
import { loadExportFontCss } from '../export/exportFonts';
import { buildCommitteePrintableHtml } from './buildCommitteePrintableHtml';
import { printHtmlDocument } from './printHtmlDocument';

/** Saves the document as a PDF. In the web build, which can't create one, opens the browser's print dialog. */
export async function savePdfDocument(
  document: HTMLElement,
  locale: string,
  fileName: string,
): Promise<'saved' | 'canceled' | 'print-dialog'> {
  const body = document.outerHTML;
  const bridge = window.desktopBridge;
  if (!bridge) {
    // The frame inherits the page's policy, which only allows fonts from its own server.
    await printHtmlDocument(
      buildCommitteePrintableHtml({ body, locale, fontCss: linkedFontCss(), fontSource: "'self'" }),
    );
    return 'print-dialog';
  }
  const html = buildCommitteePrintableHtml({ body, locale, fontCss: await loadExportFontCss() });
  const answer = await bridge.savePdf(html, fileName);
  if (answer.success) return 'saved';
  if (answer.canceled) return 'canceled';
  throw new Error(answer.error || 'Unable to save PDF document');
}

function linkedFontCss(): string {
  return pageFontFaces()
    .map(({ cssText, parentStyleSheet }) =>
      cssText.replace(
        /url\(["']?([^"')]+)["']?\)/g,
        (_, path: string) => `url("${new URL(path, parentStyleSheet?.href ?? document.baseURI).href}")`,
      ),
    )
    .join('\n');
}
