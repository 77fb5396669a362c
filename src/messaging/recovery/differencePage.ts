import { fieldsOf } from '../../../common/jsonObject';
import type { ImAccountEvent, ImSyncPage } from '../wire/accountSync';
import type { ImConversation } from '../wire/conversations';
import { ImRecoveryWorkCursor } from './recoveryBudget';

/** The changes in one page of the account's feed, sorted by what they require. */
export interface DifferencePage {
  nextCursor: string;
  hasMore: boolean;
  /** Whether the user's own handle has changed, so that everything has to be loaded again. */
  requiresBootstrap: boolean;
  conversationUpdates: ImConversation[];
  removedConversationIds: string[];
  groupRosterInvalidations: string[];
  groupPinInvalidations: string[];
  agentRunEvents: ImAccountEvent[];
  agentOwnerEvents: ImAccountEvent[];
  /** The conversations to catch up with. */
  work: ImRecoveryWorkCursor;
}

export function planDifferencePage(page: ImSyncPage): DifferencePage {
  const { events, conversation_updates: updates, removed_conversation_ids: removed } = page;
  const stillThere = (ids: (string | null)[]) => [
    ...new Set(ids.filter((id): id is string => id !== null && !removed.includes(id))),
  ];
  const named = events.flatMap((event) => {
    const isAbout = event.aggregate_type === 'conversation' || /conversation|message/.test(event.type);
    return [isAbout && event.aggregate_type !== 'message_pin' ? event.aggregate_id : null, conversationIdOf(event)];
  });
  const ofType = (...types: string[]) => events.filter(({ type }) => types.includes(type));
  const ofAggregate = (type: string) => events.filter((event) => event.aggregate_type === type);
  return {
    nextCursor: page.next_cursor,
    hasMore: page.has_more,
    requiresBootstrap: ofType('im.handle.changed').length > 0,
    conversationUpdates: updates,
    removedConversationIds: removed,
    groupRosterInvalidations: stillThere(ofAggregate('membership').map(conversationIdOf)),
    groupPinInvalidations: stillThere(ofAggregate('message_pin').map(conversationIdOf)),
    agentRunEvents: ofType('im.agent.run_changed'),
    agentOwnerEvents: ofType('im.agent.changed', 'im.conversation.changed'),
    work: new ImRecoveryWorkCursor(stillThere([...named, ...updates.map(({ id }) => id)])),
  };
}

function conversationIdOf({ payload }: ImAccountEvent): string | null {
  const { conversation_id: id } = fieldsOf(payload);
  return typeof id === 'string' && id !== '' ? id : null;
}
