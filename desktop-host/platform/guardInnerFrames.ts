import type { DevToolsConnection, DevToolsSession } from './devTools';
import { toHostUrl } from './schemeUrls';

/** To run in every document before its own scripts: WebRTC reaches any server, whatever the content policy says. */
export const CLOSE_WEBRTC = 'delete globalThis.RTCPeerConnection; delete globalThis.webkitRTCPeerConnection;';

/**
 * The browser's viewer for PDF files asks whether their scripts may run. They could start the mail program, for one. No other
 * document has these settings.
 */
const STOP_PDF_SCRIPTS = `if (globalThis.chrome?.contentSettings) {
  chrome.contentSettings.javascript.get = async (_, answer) => {
    answer?.({ setting: 'block' });
    return { setting: 'block' }; // for a viewer that waits for a promise instead
  };
}`;

/**
 * Keeps sandboxed frames, which show what models wrote, from reaching a server. They run in processes of their own, where the
 * scripts of their page's session don't come.
 */
export function guardInnerFrames(devTools: DevToolsConnection, page: DevToolsSession): void {
  page.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
    const frame = devTools.session(sessionId);
    if (targetInfo.type === 'worker') return frame.post('Runtime.runIfWaitingForDebugger');
    guardInnerFrames(devTools, frame);
    frame.post('Page.enable');
    frame.post('Page.addScriptToEvaluateOnNewDocument', { source: CLOSE_WEBRTC + STOP_PDF_SCRIPTS });
    // The content policy of the app has to let frames show some sites, and a frame could replace its own page by one of those.
    frame.on('Fetch.requestPaused', ({ requestId, request }) => {
      if (toHostUrl(request.url) === request.url)
        frame.post('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      else frame.post('Fetch.continueRequest', { requestId });
    });
    frame.post('Fetch.enable', { patterns: [{ urlPattern: 'https://*', resourceType: 'Document' }] });
    frame.post('Runtime.runIfWaitingForDebugger');
  });
  page.on('Target.detachedFromTarget', ({ sessionId }) => devTools.endSession(sessionId));
  page.post('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: true,
    flatten: true,
    // The browser stops workers as well, also when nobody wants to hear of them. They would never begin.
    filter: [{ type: 'iframe' }, { type: 'worker' }],
  });
}
