import type { Message, MessageMeta } from '../../foundation/records/message';
import type { ModelDescriptor } from '../../foundation/records/model';
import type { ActiveStream } from '../chatState';
import type { TurnTitle } from './turnTitle';

/** One question and the reply that is being written to it. */
export interface Turn {
  conversationId: string;
  model: ModelDescriptor;
  userMessage: Message;
  stream: ActiveStream;
  /** By `performance.now()`: the clock may be set right in the middle of a reply. */
  startedAt: number;
  /** Only the first message of a conversation asks for one. */
  title: TurnTitle | null;
  /** The user had named the conversation before asking anything in it. */
  isNamed: boolean;
  /** The question was answered before. */
  isRegeneration: boolean;
}

export type TurnOutcome =
  | { status: 'complete'; finish(reply: Message): Message }
  | { status: 'stopped' }
  /** `errorText` becomes the reply's content when no text had arrived. */
  | { status: 'error'; errorText: string; meta?: MessageMeta };
