import type { GetChat, SetChat } from '../chatStoreTypes';
import { isCurrentStream } from './activeStreams';
import { announceReply, showConversation } from './announceReply';
import { notifyReplyFailed } from './notifications';
import { settleReply } from './settleReply';
import type { Turn, TurnOutcome } from './turnTypes';

const MASCOT_REPORT = { complete: 'complete', stopped: 'stop', error: 'fail' } as const;

/**
 * Settles the reply and informs the mascot, the title and the user. Does nothing if the turn was already stopped or
 * replaced.
 */
export function endTurn(set: SetChat, get: GetChat, turn: Turn, outcome: TurnOutcome): void {
  const { conversationId, stream, title } = turn;
  if (!isCurrentStream(get(), conversationId, stream)) return;
  stream.desktopZibboActivity[MASCOT_REPORT[outcome.status]]();
  if (outcome.status === 'error') title?.replyFailed();
  else title?.replyEnded();

  const reply = settleReply(set, get, conversationId, stream, outcome);
  if (outcome.status === 'error') notifyReplyFailed(() => showConversation(get, conversationId));
  if (outcome.status === 'complete' && reply) announceReply(set, get, turn, reply);
}
