import { isAnsweredByCloud } from '../../foundation/messageParts/isAnsweredByCloud';
import type { StreamEvent } from '../../foundation/records/streamEvent';
import type { ChatState } from '../chatState';
import { ERROR_PREFIX } from './turnErrorText';
import type { TurnOutcome } from './turnTypes';

/** Far longer than a model pauses while it writes. */
const WRITING_PAUSE_MS = 10_000;
/** Models can think, search and use tools for a while without sending anything. */
const WORKING_PAUSE_MS = 30_000;

/** Returns the `silentAt` of a stream after its latest event, or at the beginning of a turn. */
export function silentAfter(event?: StreamEvent): number {
  return performance.now() + (event?.type === 'text_delta' ? WRITING_PAUSE_MS : WORKING_PAUSE_MS);
}

/**
 * Whether the conversation waits for a reply of the cloud over a connection that seems to be dead. The cloud finishes
 * and stores the reply anyway.
 */
export function isCutOffFromCloud({ streamingMap, messagesMap }: ChatState, conversationId: string): boolean {
  const stream = streamingMap[conversationId];
  if (!stream || performance.now() < stream.silentAt) return false;
  const reply = messagesMap[conversationId]?.find((it) => it.id === stream.assistantMessageId);
  return reply !== undefined && isAnsweredByCloud(reply);
}

/**
 * Returns how a reply ends that the user stops. If it was cut off from the cloud, it counts as failed, not as stopped:
 * otherwise the part that has arrived would replace the whole reply in the cloud and on all devices.
 */
export function outcomeOfStop(state: ChatState, conversationId: string): TurnOutcome {
  if (!isCutOffFromCloud(state, conversationId)) return { status: 'stopped' };
  return { status: 'error', errorText: `${ERROR_PREFIX}The stream was interrupted.` };
}
