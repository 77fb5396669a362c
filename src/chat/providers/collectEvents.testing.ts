/*
 * Gathers a stream's events in order, and rejects if the stream itself throws.
 */
import type { StreamEvent } from '../../foundation/records/streamEvent';

export async function collectEvents(stream: AsyncIterable<StreamEvent>): Promise<StreamEvent[]> {
  const events: StreamEvent[] = [];
  for await (const event of stream) events.push(event);
  return events;
}
