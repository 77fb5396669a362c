import { ApiAccountIdentityChangedError } from '../../foundation/api/apiClient';
import type { GetChat, SetChat } from '../chatStoreTypes';
import { resolveModelProvider } from '../context/resolveModelProvider';
import { abortMemoryExtraction } from '../memories/extractMemoriesForTurn';
import { answersOneByOne } from '../models/hasOnlyOwnModels';
import { endTurn } from './endTurn';
import { runImageTurn } from './runImageTurn';
import { streamReply } from './streamReply';
import { turnErrorText } from './turnErrorText';
import type { Turn, TurnOutcome } from './turnTypes';

/** Runs one turn. Never rejects: the outcome is stored in the reply. */
export async function runTurn(set: SetChat, get: GetChat, turn: Turn): Promise<void> {
  const { stream } = turn;
  // Otherwise the reply would have to wait for it. The next extraction covers the same messages, but none follows a
  // regenerated reply.
  if (answersOneByOne(turn.model) && !turn.isRegeneration) abortMemoryExtraction(turn.conversationId);
  const completedElsewhere = new Promise<TurnOutcome>((resolve) => {
    stream.complete = (reply) => {
      resolve({ status: 'complete', finish: () => reply });
      // Closes the dead connection.
      stream.abort();
    };
  });
  const outcome = Promise.race([answer(set, get, turn), completedElsewhere]);
  if (answersOneByOne(turn.model)) await outcome;
  turn.title?.start();
  endTurn(set, get, turn, await outcome);
}

async function answer(set: SetChat, get: GetChat, turn: Turn): Promise<TurnOutcome> {
  const { model, stream } = turn;
  try {
    stream.desktopZibboActivity.startThinking();
    const { provider, reason } = resolveModelProvider(model);
    if (!provider) throw new Error(reason);
    if (model.modelKind === 'image') return await runImageTurn(get, turn, provider);
    return await streamReply(set, get, turn, provider);
  } catch (error) {
    const isStop = stream.signal.aborted || error instanceof ApiAccountIdentityChangedError;
    return isStop ? { status: 'stopped' } : { status: 'error', errorText: turnErrorText(error) };
  }
}
