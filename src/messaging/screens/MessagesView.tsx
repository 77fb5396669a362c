/*
 * Maps the Messages location to the page for the main column: a thread, the list of agents, one
 * agent, or a placeholder for a section in which nothing is open. If the account has no agents but
 * the location points to them, an effect sends the user to the inbox, and the changed location
 * then renders the placeholder.
 */
import { useEffect } from 'react';
import { useUserStore } from '../../foundation/account/userStore';
import { useLocale } from '../../i18n/localeStore';
import type { LabelKey } from '../../i18n/translate';
import { Button } from '../../kit/Button';
import { type MessagesListSection, useAppAreaStore } from '../../places/appAreaStore';
import { AgentPage } from '../agents/screens/AgentPage';
import { AgentsPage } from '../agents/screens/AgentsPage';
import { openDialog } from './messagesScreen';
import { ThreadView } from './thread/ThreadView';

/** The main column of the Messages area. */
export function MessagesView() {
  const location = useAppAreaStore((state) => state.messagesLocation);
  const hasAgents = useUserStore((state) => state.accountFeatures.messages.agentsEnabled);
  const isMissing = !hasAgents && (location.kind === 'agents' || location.kind === 'agent');
  // Changing a store is a side effect, so it waits until after the render. The dependency makes it
  // run when the location becomes unavailable, not on each render.
  useEffect(() => {
    if (isMissing) useAppAreaStore.getState().openMessages({ kind: 'section', section: 'inbox' });
  }, [isMissing]);
  switch (location.kind) {
    case 'thread':
      return <ThreadView conversationId={location.conversationId} />;
    case 'agents':
      return <AgentsPage />;
    case 'agent':
      // The key mounts a fresh page for each agent, so local state of one agent's page isn't
      // carried over to the next.
      return <AgentPage key={location.agentId} definitionId={location.agentId} />;
    case 'section':
      return <NothingChosen section={location.section} />;
  }
}

/**
 * The Record type makes the compiler demand a title for a section that is added later.
 */
const TITLES: Record<MessagesListSection, LabelKey> = {
  inbox: 'messages.home.title',
  unread: 'messages.home.title',
  requests: 'messages.home.requests_title',
  contacts: 'messages.home.contacts_title',
  archived: 'messages.home.archived_title',
};

function NothingChosen({ section }: { section: MessagesListSection }) {
  const { t } = useLocale();
  // The other sections get a different text and no button to start a conversation.
  const hasConversations = section === 'inbox' || section === 'unread';
  return (
    <div className="qv-empty-state">
      <h1 className="qv-empty-state-title">{t(TITLES[section])}</h1>
      <p className="qv-empty-state-subtitle">
        {hasConversations ? t('messages.home.body') : t('messages.home.phase_later')}
      </p>
      {hasConversations && <Button onClick={() => openDialog('direct')}>{t('messages.sidebar.new_message')}</Button>}
    </div>
  );
}
