/*
 * Prints HTML through a hidden frame that is added to the current page. It waits for the frame to
 * load, then for a limited time for fonts and pictures, and then prints. The frame has to outlive
 * the call to `print`, so an event or a timer removes it, or the error path does.
 */
import { withTimeLimit } from '../../foundation/async/withTimeLimit';

const LOAD_LIMIT_MS = 10_000;
/** Not every browser reports that its print dialog was closed. */
const LONGEST_PRINT_MS = 60_000;

/** Opens the browser's print dialog for an HTML document. */
export async function printHtmlDocument(html: string): Promise<void> {
  const frame = document.createElement('iframe');
  frame.ariaHidden = 'true';
  frame.style.cssText =
    'position: fixed; right: 0; bottom: 0; width: 1px; height: 1px; border: 0; opacity: 0; pointer-events: none';
  frame.srcdoc = html;
  try {
    await new Promise((resolve, reject) => {
      frame.onload = resolve;
      frame.onerror = () => reject(new Error('Unable to prepare printable document'));
      document.body.append(frame);
    });
    const page = frame.contentWindow;
    if (!page) throw new Error('Printable document is unavailable');
    // Content that doesn't load in time is missing on paper.
    await withTimeLimit(contentReady(page.document), LOAD_LIMIT_MS, 'The content did not load').catch(() => {});
    const timer = setTimeout(() => frame.remove(), LONGEST_PRINT_MS);
    // Registered before `print`, because the event can fire before that call returns.
    page.addEventListener(
      'afterprint',
      () => {
        clearTimeout(timer);
        frame.remove();
      },
      { once: true },
    );
    page.focus();
    page.print();
  } catch (error) {
    frame.remove();
    throw error;
  }
}

async function contentReady(page: Document): Promise<void> {
  // Lazy pictures might never load in a tiny frame. A picture that fails to decode doesn't keep
  // the others from being awaited.
  const pictures = [...page.images].map((picture) => {
    picture.loading = 'eager';
    return picture.decode().catch(() => {});
  });
  await Promise.all([page.fonts.ready, ...pictures]);
}
