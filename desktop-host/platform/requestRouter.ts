import type { Protocol } from 'devtools-protocol';
import type { BrowserPage } from './browserPage';
import type { DevToolsSession } from './devTools';
import type { SchemeHandler } from './platform';
import { PRIVATE_ORIGINS, toHostUrl } from './schemeUrls';

type PausedRequest = Protocol.Fetch.RequestPausedEvent;

/** Answers the requests to private schemes, and asks each page's guard before its main frame leaves the document. */
export async function routeRequests(
  browser: DevToolsSession,
  /** None for the frames inside a page, and for workers. */
  pageOf: (mainFrameId: string) => BrowserPage | undefined,
  schemeHandlerOf: (frameId: string) => SchemeHandler | undefined,
): Promise<void> {
  browser.on('Fetch.requestPaused', async (paused) => {
    const { requestId, request, frameId, resourceType } = paused;
    if (resourceType === 'Document' && pageOf(frameId)?.admitNavigation(request.url) === false) {
      browser.post('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      return;
    }
    if (toHostUrl(request.url) !== request.url) await answer(browser, paused, schemeHandlerOf(frameId));
    else browser.post('Fetch.continueRequest', { requestId });
  });
  await browser.send('Fetch.enable', {
    patterns: [{ urlPattern: PRIVATE_ORIGINS }, { urlPattern: '*', resourceType: 'Document' }],
  });
}

async function answer(
  browser: DevToolsSession,
  { requestId, request }: PausedRequest,
  handler: SchemeHandler | undefined,
): Promise<void> {
  try {
    if (!handler) throw new Error('the private scheme has no handler');
    const response = await handler(new Request(toHostUrl(request.url), { method: request.method }));
    const body = Buffer.from(await response.arrayBuffer());
    browser.post('Fetch.fulfillRequest', {
      requestId,
      responseCode: response.status,
      responsePhrase: response.statusText || undefined,
      responseHeaders: [...response.headers].map(([name, value]) => ({ name, value })),
      body: body.toString('base64'),
    });
  } catch (error) {
    console.error(`[platform] ${toHostUrl(request.url)} could not be served:`, error);
    browser.post('Fetch.failRequest', { requestId, errorReason: 'Failed' });
  }
}
