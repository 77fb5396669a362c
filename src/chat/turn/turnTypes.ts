import type { Message, MessageMeta } from '../../foundation/records/message';
import type { ModelDescriptor } from '../../foundation/records/model';
import type { ActiveStream } from '../chatState';
import type { TurnTitle } from './turnTitle';

/** One question, and the reply that is being generated for it. */
export interface Turn {
  conversationId: string;
  model: ModelDescriptor;
  userMessage: Message;
  /** The switch when the reply was requested. The user may have opened another chat since, which has its own. */
  webSearchEnabled: boolean;
  stream: ActiveStream;
  /** A time of `performance.now`, because the system clock may be adjusted during a reply. */
  startedAt: number;
  /** Only the first message of a conversation has one. */
  title: TurnTitle | null;
  /** Whether the user named the conversation before its first question. */
  isNamed: boolean;
  /** Whether an earlier reply is being replaced. */
  isRegeneration: boolean;
}

export type TurnOutcome =
  | { status: 'complete'; finish(reply: Message): Message }
  | { status: 'stopped' }
  /** `errorText` becomes the reply's content if no text has arrived. */
  | { status: 'error'; errorText: string; meta?: MessageMeta };
