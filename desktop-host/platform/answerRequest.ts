import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';
import type { DevToolsSession } from './devTools';

type Answer = 'Fetch.continueRequest' | 'Fetch.continueResponse' | 'Fetch.fulfillRequest' | 'Fetch.failRequest';

/**
 * Continues a paused request. If the browser refuses the command, for example because of an invalid header, the request
 * fails instead of staying paused forever.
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
