import { pageFontFaces } from '../../composer/capture/pageStyleRules';
import { loadExportFontCss } from '../export/exportFonts';
import { buildCommitteePrintableHtml } from './buildCommitteePrintableHtml';
import { printHtmlDocument } from './printHtmlDocument';

/** Saves the document as a PDF, or opens the print dialog where nobody else makes one. */
export async function savePdfDocument(
  document: HTMLElement,
  locale: string,
  fileName: string,
): Promise<'saved' | 'canceled' | 'print-dialog'> {
  const body = document.outerHTML;
  const bridge = window.desktopBridge;
  if (!bridge) {
    // A frame keeps to the policy of its page, which takes fonts from its own server only.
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
