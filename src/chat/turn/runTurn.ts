import { ApiAccountIdentityChangedError } from '../../foundation/apiClient';
import type { Message } from '../../foundation/records/message';
import type { ModelDescriptor } from '../../foundation/records/model';
import type { ActiveStream } from '../chatState';
import type { GetChat, SetChat } from '../chatStoreTypes';
import { resolveModelProvider } from '../context/resolveModelProvider';
import { createImages } from './createImages';
import { endTurn } from './endTurn';
import { streamReply } from './streamReply';
import { turnErrorText } from './turnErrorText';
import type { TurnTitle } from './turnTitle';

/** One question and the reply that is being written to it. */
export interface Turn {
  conversationId: string;
  model: ModelDescriptor;
  userMessage: Message;
  /** The conversation up to and including the question: all that the model may read. */
  history: readonly Message[];
  stream: ActiveStream;
  /** Milliseconds since the epoch. */
  startedAt: number;
  /** Only the first message of a conversation asks for one. */
  title: TurnTitle | null;
  /** The question was answered before. */
  isRegeneration: boolean;
}

export type TurnOutcome =
  | { status: 'complete'; finish(reply: Message): Message }
  | { status: 'stopped' }
  /** `errorText` becomes the reply's content when no text had arrived. */
  | { status: 'error'; errorText: string };

/** Has the question answered. However that ends, the reply tells; this never fails. */
export async function runTurn(set: SetChat, get: GetChat, turn: Turn): Promise<void> {
  endTurn(set, get, turn, await answer(set, get, turn));
}

async function answer(set: SetChat, get: GetChat, turn: Turn): Promise<TurnOutcome> {
  const { model, stream, title } = turn;
  try {
    stream.desktopZibboActivity.startThinking();
    title?.start();
    const { provider, reason } = resolveModelProvider(model);
    if (!provider) throw new Error(reason);
    if (model.modelKind === 'image') return await createImages(get, turn, provider);
    return await streamReply(set, get, turn, provider);
  } catch (error) {
    const isStop = stream.signal.aborted || error instanceof ApiAccountIdentityChangedError;
    return isStop ? { status: 'stopped' } : { status: 'error', errorText: turnErrorText(error) };
  }
}
