import { useState } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { TooltipIconButton } from '../../../kit/tooltips/TooltipIconButton';
import { useAppAreaStore } from '../../../places/appAreaStore';
import { useImAgentStore } from '../agentStore';
import { AgentPrivacyDialog } from './AgentPrivacy';

/** Shown above the page of an Agent. */
export function BackToAgents() {
  const { t } = useLocale();
  return (
    <button
      type="button"
      className="qv-chip"
      title={t('messages.agent.back_to_agents')}
      onClick={() => useAppAreaStore.getState().openMessages({ kind: 'agents' })}
    >
      <AppIcon name="chevronLeft" size={15} />
      {t('messages.agent.directory_title')}
    </button>
  );
}

/** Shown above a thread with an Agent: opens what the user has agreed to. */
export function AgentPrivacyButton({ conversationId }: { conversationId: string }) {
  const { t } = useLocale();
  const direct = useImAgentStore((state) => state.directByConversation[conversationId]);
  const [isOpen, setIsOpen] = useState(false);
  if (!direct) return null;
  return (
    <div className="qv-main-header-tools">
      <TooltipIconButton
        label={t('messages.agent.review_privacy')}
        icon="info"
        aria-haspopup="dialog"
        onClick={() => setIsOpen(true)}
      />
      {isOpen && <AgentPrivacyDialog direct={direct} onClose={() => setIsOpen(false)} />}
    </div>
  );
}
