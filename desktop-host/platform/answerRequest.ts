import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';
import type { DevToolsSession } from './devTools';

type Answer = 'Fetch.continueRequest' | 'Fetch.continueResponse' | 'Fetch.fulfillRequest' | 'Fetch.failRequest';

/**
 * Lets a paused request go on. When the browser refuses how, for instance because of a header that it takes for invalid,
 * the request fails: it would stay paused, and whoever sent it would wait for ever.
 */
export function answerRequest<Method extends Answer>(
  session: DevToolsSession,
  method: Method,
  params: ProtocolMapping.Commands[Method]['paramsType'][0],
): void {
  session.send(method, params).catch(() => {
    session.post('Fetch.failRequest', { requestId: params.requestId, errorReason: 'Failed' });
  });
}
