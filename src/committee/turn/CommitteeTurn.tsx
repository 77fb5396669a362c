/*
 * Wraps a committee turn in the element that marks a message and connects it to its session in the
 * committee store.
 */
import type { Message } from '../../foundation/records/message';
import '../../render/message/MessageBubble.css';
import { useCommitteeStore } from '../committeeStore';
import { CommitteeMessage } from './CommitteeMessage';

interface CommitteeTurnProps {
  message: Message;
  sessionId: string;
}

/** The message that contains a committee turn. */
export function CommitteeTurn({ message, sessionId }: CommitteeTurnProps) {
  // Selects one session, so changes to other sessions don't render this turn again. While there is
  // none, the wrapper is still rendered, with its message id and role.
  const session = useCommitteeStore((state) => state.sessions[sessionId]);
  return (
    <div className="qv-message" data-message-id={message.id} data-message-role={message.role}>
      {session && <CommitteeMessage session={session} />}
    </div>
  );
}
