/*
 * Shows the directory of Agents, with ways to create one, open its page or start a chat with it.
 * The data comes from the Agent store, while a separate screen store holds whether the create
 * dialog is open. The list asks for more definitions as its end comes near, and each row asks for
 * its own details when it comes near without a known version. Both go through `WhenNear`, which
 * lets one request run at a time per marker.
 */
import { useRef, useState } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import { Button } from '../../../kit/Button';
import { EmptyState } from '../../../kit/lists/EmptyState';
import { LoadFailure } from '../../../kit/lists/LoadFailure';
import { useScrollingClass } from '../../../kit/lists/useScrollingClass';
import { useWhenNear } from '../../../kit/lists/useWhenNear';
import { useAppAreaStore } from '../../../places/appAreaStore';
import type { AgentDefinition } from '../../wire/agents';
import { useAgentScreen } from '../agentScreen';
import { useImAgentStore } from '../agentStore';
import { AgentMark } from './AgentMark';
import { STATUS_LABELS } from './agentLabels';
import { useModelName } from './agentModels';
import { CreateAgentDialog } from './CreateAgentDialog';
import { startAgentChat } from './startAgentChat';
import { useActiveVersion } from './useActiveVersion';
import '../../../workspace/pages/ThreadListPage.css';
import './AgentsPage.css';

/** Lists the user's own Agents. */
export function AgentsPage() {
  const { t } = useLocale();
  const scroller = useScrollingClass();
  const isCreating = useAgentScreen((state) => state.isCreating);
  /** The empty list has the same button. */
  const isEmpty = useImAgentStore((state) => state.status === 'ready' && state.definitionOrder.length === 0);
  // Shared by the header button and the one in the empty list, so both open the same dialog, which
  // this page renders.
  const create = () => useAgentScreen.setState({ isCreating: true });
  return (
    <div ref={scroller} className="qv-threads-page scrollbar-autohide">
      <header className="qv-threads-header">
        <div className="qv-threads-heading">
          <div>
            <h1 className="qv-page-title">{t('messages.agent.directory_title')}</h1>
            <p>{t('messages.agent.directory_body')}</p>
          </div>
          {!isEmpty && (
            <Button variant="primary" icon="plus" onClick={create}>
              {t('messages.agent.new')}
            </Button>
          )}
        </div>
      </header>
      <AgentList onCreate={create} />
      {isCreating && <CreateAgentDialog onClose={() => useAgentScreen.setState({ isCreating: false })} />}
    </div>
  );
}

function AgentList({ onCreate }: { onCreate: () => void }) {
  const { t } = useLocale();
  const status = useImAgentStore((state) => state.status);
  const order = useImAgentStore((state) => state.definitionOrder);
  const definitions = useImAgentStore((state) => state.definitions);
  const hasMore = useImAgentStore((state) => state.hasMoreDefinitions);
  const { hydrate, loadMoreDefinitions, ownerId } = useImAgentStore.getState();
  // Tested before the status, so rows that are already loaded stay on screen during a reload or
  // after a failed one. Ids without a definition are skipped. The marker's key is the list length:
  // when the list grows from 50 to 100, React mounts a new marker with a fresh `isAsking`.
  if (order.length > 0) {
    return (
      <>
        <ul>{order.map((id) => definitions[id] && <AgentRow key={id} definition={definitions[id]} />)}</ul>
        {hasMore && <WhenNear key={order.length} onNear={loadMoreDefinitions} />}
      </>
    );
  }
  // Reached only with an empty list. Retrying does nothing while the store has no `ownerId`.
  if (status === 'error') {
    return (
      <LoadFailure text={t('messages.agent.load_failed')} onRetry={() => ownerId && void hydrate(ownerId, true)} />
    );
  }
  // Any status other than `ready` or `error` counts as loading, so the empty state appears only
  // once the store is ready and really has no Agents.
  if (status !== 'ready') return <LoadingRows />;
  return (
    <EmptyState icon="agent" title={t('messages.agent.empty_title')} subtitle={t('messages.agent.empty_body')}>
      <Button variant="primary" icon="plus" onClick={onCreate}>
        {t('messages.agent.new')}
      </Button>
    </EmptyState>
  );
}

function AgentRow({ definition }: { definition: AgentDefinition }) {
  const { t } = useLocale();
  const { id, name, description, status } = definition;
  // Undefined until the version is known. Until then the row renders a marker that loads the
  // Agent's details when it comes near, and the marker goes away once the version is there.
  const version = useActiveVersion(definition);
  const modelName = useModelName(version?.model_id);
  // Kept per row, so starting one chat leaves the buttons of the other rows usable.
  const [isStarting, setIsStarting] = useState(false);
  return (
    <li className="qv-agent-row">
      {!version && <WhenNear onNear={() => useImAgentStore.getState().loadAgentDetail(id)} />}
      <button type="button" onClick={() => useAppAreaStore.getState().openMessages({ kind: 'agent', agentId: id })}>
        <AgentMark provider={version?.model_provider} size={36} />
        <span className="qv-agent-row-text">
          <b className="qv-truncate" dir="auto">
            {name}
          </b>
          {status !== 'active' && <span className="qv-badge">{t(STATUS_LABELS[status])}</span>}
          <small className="qv-truncate" dir="auto">
            {description || t('messages.agent.no_description')}
          </small>
        </span>
        <span className="qv-agent-row-model">{modelName}</span>
      </button>
      <Button
        size="small"
        busy={isStarting}
        aria-label={`${t('messages.agent.start_chat')}: ${name}`}
        onClick={async () => {
          setIsStarting(true);
          await startAgentChat(id);
          setIsStarting(false);
        }}
      >
        {t('messages.agent.start_chat')}
      </Button>
    </li>
  );
}

/** Calls `onNear` when it comes near the viewport, and again the next time if that failed. */
function WhenNear({ onNear }: { onNear: () => Promise<unknown> }) {
  // A ref rather than state, because it must block a second call at once, without waiting for a
  // render.
  const isAsking = useRef(false);
  function ask() {
    if (isAsking.current) return;
    isAsking.current = true;
    // `finally` releases the lock after a failure as well as a success; otherwise one failed
    // request would block this marker until it is mounted again.
    void onNear().finally(() => {
      isAsking.current = false;
    });
  }
  return <div ref={useWhenNear(ask, { ahead: '200px 0px' })} className="qv-agent-near" />;
}

/**
 * Placeholder rows in the shape of the real ones. Each number is the width of the first bar in
 * percent, and the second bar is 34 points wider: 30 gives 64, 44 gives 78. The numbers are also
 * the React keys, so they must differ.
 */
function LoadingRows() {
  const { t } = useLocale();
  return (
    <ul role="status" aria-label={t('messages.loading')}>
      {[30, 44, 36].map((width) => (
        <li key={width} className="qv-agent-loading">
          <span className="qv-avatar" style={{ width: 36, height: 36 }} />
          <div>
            <div className="qv-skeleton" style={{ width: `${width}%` }} />
            <div className="qv-skeleton" style={{ width: `${width + 34}%`, height: 8 }} />
          </div>
        </li>
      ))}
    </ul>
  );
}
