import { type ComponentProps, memo } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import type { LabelKey } from '../../../i18n/translate';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { useImStore } from '../../imStore';
import { nameOf } from '../../nameOf';
import { MessageItem } from '../../screens/thread/MessageItem';
import type { AgentRunStatus } from '../../wire/agentRuns';
import { AgentActorMark } from './AgentMark';
import './AgentMessage.css';

const LABELS: Record<Exclude<AgentRunStatus, 'completed'>, LabelKey> = {
  queued: 'messages.agent.run_queued',
  running: 'messages.agent.run_running',
  failed: 'messages.agent.run_failed',
  interrupted: 'messages.agent.run_interrupted',
  cancelled: 'messages.agent.run_cancelled',
};

/**
 * A message in a thread with an Agent. While the Agent works on its reply, a placeholder follows the question. If there
 * will be no reply, the question says why.
 */
export const AgentMessageItem = memo(function AgentMessageItem(props: ComponentProps<typeof MessageItem>) {
  const { item } = props.row;
  const messageId = item.kind === 'server' ? item.message.id : null;
  const run = useImStore((state) => (messageId ? state.agentRunsByTriggerMessage[messageId] : undefined));
  const status = run?.observedStatus;
  if (!run || !status || status === 'completed') return <MessageItem {...props} />;
  if (status === 'queued' || status === 'running') {
    return (
      <>
        <MessageItem {...props} />
        <Working actorId={run.projection.agent_actor_id} label={LABELS[status]} />
      </>
    );
  }
  return (
    <MessageItem {...props} delivery={null}>
      <RunEnd status={status} />
    </MessageItem>
  );
});

function Working({ actorId, label }: { actorId: string; label: LabelKey }) {
  const { t } = useLocale();
  const name = useImStore((state) => {
    const directs = Object.values(state.conversations);
    const direct = directs.find((it) => it.kind === 'direct' && it.peer.id === actorId);
    return direct?.kind === 'direct' ? nameOf(direct.peer) : '';
  });
  return (
    <div className="qv-im-message is-first" role="status">
      <AgentActorMark actorId={actorId} size={28} />
      <header>
        <b className="qv-im-sender" dir="auto">
          {name}
        </b>
      </header>
      <p className="qv-agent-run">
        <span className="shimmer">{t(label)}</span>
      </p>
    </div>
  );
}

function RunEnd({ status }: { status: 'failed' | 'interrupted' | 'cancelled' }) {
  const { t } = useLocale();
  const isFailure = status !== 'cancelled';
  return (
    <div className={isFailure ? 'qv-im-foot is-failed' : 'qv-im-foot'}>
      {isFailure && <AppIcon name="error" size={13} strokeWidth={2} />}
      {t(LABELS[status])}
    </div>
  );
}
