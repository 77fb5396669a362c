import { useEffect, useState } from 'react';
import { showToast } from '../../../foundation/toastStore';
import { useLocale } from '../../../i18n/localeStore';
import { Button } from '../../../kit/Button';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { useImStore } from '../../imStore';
import type { ImConversation } from '../../wire/conversations';
import { useImAgentStore } from '../agentStore';
import { AgentPrivacyDialog, isAgentReady } from './AgentPrivacy';
import '../../../composer/notices/ComposerNoticeBanner.css';
import './AgentPrivacy.css';

/** Shown above the composer if the user has to do something before the Agent can reply. */
export function AgentComposerBanner({ conversation }: { conversation: ImConversation }) {
  const { t } = useLocale();
  const { id } = conversation;
  const direct = useImAgentStore((state) => state.directByConversation[id]);
  const definition = useImAgentStore((state) => direct && state.definitions[direct.agent_installation.agent_id]);
  const hasMessages = useImStore((state) => Boolean(state.messageWindows[id]?.items.length));
  const [isReviewing, setIsReviewing] = useState(false);
  const [isResuming, setIsResuming] = useState(false);
  useAgentRuns(id);

  if (!direct) return null;
  if (definition?.status === 'paused') {
    return (
      <div className="qv-composer-banner qv-agent-banner" role="status">
        <AppIcon name="pause" size={14} />
        <span>{t('messages.agent.paused_notice')}</span>
        <Button
          variant="quiet"
          size="small"
          busy={isResuming}
          onClick={async () => {
            setIsResuming(true);
            const isDone = await useImAgentStore.getState().setDefinitionStatus(definition.id, 'active');
            setIsResuming(false);
            if (!isDone) showToast(t('messages.agent.action_failed'), 'error');
          }}
        >
          {t('messages.agent.resume')}
        </Button>
      </div>
    );
  }
  // An empty thread shows `AgentThreadNotice` instead.
  if (isAgentReady(direct) || !hasMessages) return null;
  return (
    <div className="qv-composer-banner qv-agent-banner" role="status">
      <AppIcon name="shield" size={14} />
      <span>{t('messages.agent.direct_consent_required')}</span>
      <Button variant="quiet" size="small" onClick={() => setIsReviewing(true)}>
        {t('messages.agent.review_privacy')}
      </Button>
      {isReviewing && <AgentPrivacyDialog direct={direct} onClose={() => setIsReviewing(false)} />}
    </div>
  );
}

/** Loads the Agent's runs for each page of messages. */
function useAgentRuns(conversationId: string): void {
  const oldestId = useImStore((state) => {
    const oldest = state.messageWindows[conversationId]?.items[0];
    return oldest?.kind === 'server' ? oldest.message.id : null;
  });
  useEffect(() => {
    const { agentRunDiscoveryWindows, loadAgentRuns } = useImStore.getState();
    const hasBegun = agentRunDiscoveryWindows[conversationId]?.status === 'ready';
    if (oldestId) void loadAgentRuns(conversationId, hasBegun);
  }, [conversationId, oldestId]);
}
