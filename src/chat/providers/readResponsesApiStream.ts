/*
 * Opens a streamed request and feeds each object read from it to one `ResponsesReply`, passing on
 * the events that come out. The reply decides when it is finished; if the stream runs out first,
 * `finish` produces the final event. An error thrown while reading becomes a final event too, so a
 * consumer needs no handler of its own for it.
 */
import type { StreamEvent } from '../../foundation/records/streamEvent';
import {
  describeError,
  isAbort,
  openProviderStream,
  type ProviderRequest,
  REQUEST_ABORTED,
  readDataObjects,
} from './providerRequest';
import { ResponsesReply } from './responsesReply';

type ResponsesApiRequest = Omit<ProviderRequest, 'label'> & {
  /** The provider's name in error messages. */
  providerLabel: string;
};

/** Sends a request of the Responses protocol, and yields the events of its reply. */
export async function* readResponsesApiStream({
  providerLabel,
  ...request
}: ResponsesApiRequest): AsyncGenerator<StreamEvent, void> {
  const { signal, apiKey } = request;
  const stream = await openProviderStream({ ...request, label: `${providerLabel} Responses API error` });
  if (!(stream instanceof ReadableStream)) {
    yield stream;
    return;
  }
  const reply = new ResponsesReply(providerLabel);
  try {
    for await (const event of readDataObjects(stream, signal)) {
      yield* reply.read(event);
      // Skips `finish`, which would yield a second final event.
      if (reply.isFinished) return;
    }
    yield* reply.finish();
  } catch (error) {
    yield* reply.closeThinking();
    if (isAbort(error, signal)) {
      yield* reply.endSearch('Search cancelled');
      yield REQUEST_ABORTED;
    } else {
      yield { type: 'error', message: `Stream error: ${describeError(error, apiKey)}`, code: 'UNKNOWN' };
    }
  }
}
