import type { DevToolsConnection, DevToolsSession } from './devTools';
import { frameKeysScript } from './frameKeys';
import { toHostUrl } from './schemeUrls';

/** Run this in every document before its own scripts: content security policies don't restrict WebRTC. */
export const CLOSE_WEBRTC = 'delete globalThis.RTCPeerConnection; delete globalThis.webkitRTCPeerConnection;';

/**
 * Blocks the scripts in PDF files, which could open the mail program, for example. The browser's PDF viewer reads this
 * setting, which no other document has.
 */
const STOP_PDF_SCRIPTS = `if (globalThis.chrome?.contentSettings) {
  chrome.contentSettings.javascript.get = async (_, answer) => {
    answer?.({ setting: 'block' });
    return { setting: 'block' }; // for a viewer that waits for a promise instead
  };
}`;

/**
 * Keeps sandboxed frames, which show what models wrote, from contacting servers. They run in separate processes, where
 * the scripts added to the session of their page don't run.
 */
export function guardInnerFrames(devTools: DevToolsConnection, page: DevToolsSession): void {
  page.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
    const frame = devTools.session(sessionId);
    if (targetInfo.type === 'worker') return frame.post('Runtime.runIfWaitingForDebugger');
    guardInnerFrames(devTools, frame);
    frame.post('Page.enable');
    frame.post('Page.addScriptToEvaluateOnNewDocument', { source: CLOSE_WEBRTC + STOP_PDF_SCRIPTS });
    // The app's content security policy allows some sites in frames, and a frame could navigate itself to one of them.
    frame.on('Fetch.requestPaused', ({ requestId, request }) => {
      if (toHostUrl(request.url) === request.url)
        frame.post('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      else frame.post('Fetch.continueRequest', { requestId });
    });
    frame.post('Fetch.enable', { patterns: [{ urlPattern: 'https://*', resourceType: 'Document' }] });
    frame.post('Runtime.runIfWaitingForDebugger');
  });
  page.on('Target.detachedFromTarget', ({ sessionId }) => devTools.endSession(sessionId));
  page.post('Page.addScriptToEvaluateOnNewDocument', { source: frameKeysScript, worldName: 'keys' });
  page.post('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: true,
    flatten: true,
    // The browser also pauses workers if they aren't listed here, and they would never start.
    filter: [{ type: 'iframe' }, { type: 'worker' }],
  });
}
