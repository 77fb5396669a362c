import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { BrowserProcess } from '../browserProcess';
import { callInPage } from '../callInPage';
import type { DevToolsSession } from '../devTools';
import { PageTargets } from '../pageTargets';
import type { PrintOptions } from '../platform';

/**
 * Doesn't exist, and is answered with the document. It is unencrypted, because only then can the page show images from
 * unencrypted URLs.
 */
const DOCUMENT_URL = 'http://document.invalid/';
const A4_INCHES = { paperWidth: 8.27, paperHeight: 11.69 };

/** Prints in a separate browser, which exits afterwards. It is invisible and shares nothing with the app. */
export async function printPdf(html: string, { policy, readyLimitMs }: PrintOptions): Promise<Buffer> {
  const folder = await mkdtemp(join(tmpdir(), 'quorvanel-committee-export-'));
  try {
    const browser = await BrowserProcess.start({ folder, flags: ['--headless=new'], onLaunch() {} });
    try {
      const lost = browser.ended.then(() => {
        throw new Error('Chromium ended before it could print');
      });
      const page = await new PageTargets(browser.devTools).next(lost);
      await loadDocument(page.session, html, policy);
      await Promise.race([callInPage(page, waitForContents), setTimeout(readyLimitMs, null, { ref: false })]);
      const { data } = await page.session.send('Page.printToPDF', {
        ...A4_INCHES,
        preferCSSPageSize: true,
        printBackground: true,
      });
      return Buffer.from(data, 'base64');
    } finally {
      await browser.quit();
    }
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 3 });
  }
}

/** Resolves once the text has loaded. Images may take longer or never load. */
async function loadDocument(session: DevToolsSession, html: string, policy: string): Promise<void> {
  session.on('Fetch.requestPaused', ({ requestId, request }) => {
    if (request.url !== DOCUMENT_URL) {
      session.post('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      return;
    }
    session.post('Fetch.fulfillRequest', {
      requestId,
      responseCode: 200,
      responseHeaders: [
        { name: 'content-type', value: 'text/html; charset=utf-8' },
        { name: 'content-security-policy', value: policy },
      ],
      body: Buffer.from(html).toString('base64'),
    });
  });
  await Promise.all([
    session.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] }),
    session.send('Page.enable'),
    session.send('Runtime.runIfWaitingForDebugger'),
  ]);
  const hasText = new Promise<void>((resolve) => {
    session.on('Page.frameNavigated', ({ frame }) => {
      // The browser's first, blank page may still be loading.
      if (frame.url === DOCUMENT_URL) session.on('Page.domContentEventFired', () => resolve());
    });
  });
  await session.send('Page.navigate', { url: DOCUMENT_URL });
  await hasText;
}

/** Runs in the page. */
async function waitForContents(): Promise<void> {
  const pictures = [...document.images].map(async (image) => {
    image.loading = 'eager';
    if (!image.complete) {
      await new Promise((resolve) => {
        image.onload = resolve;
        image.onerror = resolve;
      });
    }
    await image.decode().catch(() => {}); // printed without it
  });
  await Promise.all([document.fonts.ready, ...pictures]);
}
