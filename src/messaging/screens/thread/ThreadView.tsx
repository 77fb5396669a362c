import {
  type CSSProperties,
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { cloudNow } from '../../../foundation/api/cloudClock';
import { useLocale } from '../../../i18n/localeStore';
import { Button } from '../../../kit/Button';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { EmptyState } from '../../../kit/lists/EmptyState';
import { moveFocus } from '../../../kit/lists/moveFocus';
import { useWhenNear } from '../../../kit/lists/useWhenNear';
import { TypingDots } from '../../../kit/TypingDots';
import { useWritingFocus } from '../../../kit/useWritingFocus';
import { AgentComposerBanner } from '../../agents/screens/AgentComposerBanner';
import { AgentMessageItem } from '../../agents/screens/AgentMessageItem';
import { AgentThreadNotice, useNeedsAgentNotice } from '../../agents/screens/AgentThreadNotice';
import { useAgentObstacle } from '../../agents/screens/useAgentObstacle';
import { isAgentDirect } from '../../conversationList';
import { classifyImFailure } from '../../durable/classifyImFailure';
import { useImStore } from '../../imStore';
import { EMPTY_MESSAGE_WINDOW } from '../../initialImState';
import { NearRows } from '../../NearRows';
import type { ImConversation } from '../../wire/conversations';
import { ConversationAvatar } from '../ActorAvatar';
import { conversationTitle, deliveryState } from '../conversationTexts';
import { MessageItem } from './MessageItem';
import { PinsBar } from './PinsBar';
import { ServiceLine } from './ServiceLine';
import { ThreadComposer } from './ThreadComposer';
import { countMessagesAfter, type MessageRow, type ThreadRow, threadRows } from './threadRows';
import { useReadReceipts } from './useReadReceipts';
import './ThreadView.css';

/** Within this distance from the end, new messages scroll the thread. Further up, they are only counted. */
const END_ZONE_PX = 80;

/** The height of a message with two lines. */
const USUAL_MESSAGE_PX = 52;

/** Shown below the composer. */
const NOTICES = {
  agent: 'messages.agent.text_only_notice',
  direct: 'messages.composer.cloud_notice',
  group: 'messages.composer.cloud_notice',
  saved: 'messages.saved.notice',
} as const;

/** One conversation: its messages and the composer. */
export function ThreadView({ conversationId }: { conversationId: string }) {
  const conversation = useImStore((state) => state.conversations[conversationId]);
  // Tries again after each sync, in case the cloud couldn't be reached.
  const isLoaded = useImStore(({ status, syncStatus }) => status === 'ready' && syncStatus !== 'syncing');
  const [isGone, setIsGone] = useState(false);
  useEffect(() => {
    if (!conversation && isLoaded) {
      void useImStore
        .getState()
        .ensureConversation(conversationId)
        .then((isThere) => setIsGone(!isThere));
    }
  }, [conversation, conversationId, isLoaded]);
  if (conversation) return <OpenThread key={conversationId} conversation={conversation} />;
  return isGone ? <UnavailableThread /> : null;
}

function UnavailableThread() {
  const { t } = useLocale();
  return (
    <EmptyState
      icon="message"
      title={t('messages.thread.unavailable_title')}
      subtitle={t('messages.thread.unavailable_body')}
    />
  );
}

function OpenThread({ conversation }: { conversation: ImConversation }) {
  const { t } = useLocale();
  const { id } = conversation;
  const window = useThreadWindow(conversation);
  const timeline = useImStore((state) => state.groupTimelineWindows[id]);
  const rows = useMemo(
    () => threadRows(window?.items ?? [], timeline?.items ?? [], timeline?.hasMore),
    [window?.items, timeline?.items, timeline?.hasMore],
  );
  const scroller = useRef<HTMLDivElement>(null);
  const [isAtEnd, setIsAtEnd] = useState(true);
  useReadReceipts(conversation, isAtEnd);
  const newCount = useNewMessageCount(rows, isAtEnd);
  const composer = useRef<HTMLDivElement>(null);
  const composerHeight = useHeight(composer);
  useWritingFocus(composer);
  const agentObstacle = useAgentObstacle(conversation);
  const isWithAgent = isAgentDirect(conversation);
  const needsAgentNotice = useNeedsAgentNotice(conversation);
  const Item = isWithAgent ? AgentMessageItem : MessageItem;

  // Without smooth scrolling: a message that arrives in the meantime would stay behind the composer.
  const toEnd = () => scroller.current?.scrollTo({ top: 0 });
  const pushUp = useEffectEvent(() => isAtEnd && toEnd());
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each new row
  useLayoutEffect(() => void pushUp(), [rows]);

  const lastOwn = rows.findLast((row): row is MessageRow => row.kind === 'message' && row.isOwn);
  const lastMessage = rows.findLast((row) => row.kind === 'message');
  const canWrite = conversation.capabilities.includes('message.send');
  return (
    <div className="qv-im-thread" style={{ '--qv-composer-overlay-h': `${composerHeight}px` } as CSSProperties}>
      {conversation.kind === 'group' && <PinsBar conversationId={id} />}
      {window?.status === 'error' && <HistoryFailure id={id} isFirst={rows.length === 0} />}
      <div className="qv-im-scroll">
        {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys move the focus between the messages */}
        <div
          ref={scroller}
          className="qv-im-scroller"
          onScroll={({ currentTarget }) => setIsAtEnd(currentTarget.scrollTop > -END_ZONE_PX)}
          onKeyDown={(event) => {
            // Key events from a message's menu bubble to here, too.
            if (!event.currentTarget.contains(event.target as Node)) return;
            moveFocus(event, 'article');
            if (event.key === 'Escape') composer.current?.querySelector('textarea')?.focus();
          }}
        >
          <div className="qv-im-stream" role="log" aria-label={conversationTitle(conversation)}>
            <OlderMessages id={id} />
            <NearRows
              rows={rows}
              keyOf={keyOfRow}
              messageIdOf={messageIdOf}
              scroller=".qv-im-scroller"
              guessedHeight={USUAL_MESSAGE_PX}
            >
              {(row) => {
                if (row.kind === 'day') return <Day time={row.time} />;
                if (row.kind === 'service') return <ServiceLine service={row.service} />;
                const delivery = deliveryOf(conversation, row, lastOwn);
                return <Item row={row} delivery={delivery} isTabStop={row === lastMessage} />;
              }}
            </NearRows>
          </div>
          {rows.length === 0 &&
            window?.status === 'ready' &&
            (needsAgentNotice ? (
              <AgentThreadNotice conversation={conversation} />
            ) : (
              <EmptyThread conversation={conversation} />
            ))}
        </div>
      </div>
      <div className="qv-im-dock">
        <div ref={composer} className="qv-im-composer">
          {!isAtEnd && <LatestButton count={newCount} onClick={toEnd} />}
          {isWithAgent && <AgentComposerBanner conversation={conversation} />}
          <ThreadComposer
            conversationId={id}
            obstacle={agentObstacle ?? (canWrite ? null : t('messages.composer.disabled'))}
            isClosed={!canWrite}
            isTextOnly={isWithAgent}
            notice={t(NOTICES[isWithAgent ? 'agent' : conversation.kind])}
            onSent={toEnd}
          />
        </div>
      </div>
    </div>
  );
}

/**
 * Loads the newest page whenever it is missing. If the cloud couldn't be reached, tries again after the next successful
 * sync.
 */
function useThreadWindow({ id }: ImConversation) {
  const window = useImStore((state) => state.messageWindows[id]);
  const isMissing = !window || (window.completeThrough === null && window.status !== 'loading');
  const hasFailed = window?.status === 'error';
  const isSynced = useImStore((state) => state.syncStatus === 'idle');
  useEffect(() => {
    if (isMissing && !hasFailed) void useImStore.getState().loadMessages(id);
  }, [id, isMissing, hasFailed]);
  useEffect(() => {
    const { loadMessages, messageWindows } = useImStore.getState();
    const { completeThrough, failure } = messageWindows[id] ?? EMPTY_MESSAGE_WINDOW;
    if (isSynced && completeThrough === null && classifyImFailure(failure) === 'retryable') void loadMessages(id);
  }, [id, isSynced]);
  return window;
}

const keyOfRow = ({ key }: ThreadRow) => key;
const messageIdOf = (row: ThreadRow) =>
  row.kind === 'message' && row.item.kind === 'server' ? row.item.message.id : undefined;

function deliveryOf(conversation: ImConversation, row: MessageRow, lastOwn: MessageRow | undefined) {
  if (row.item.kind !== 'server' || !row.isOwn) return null;
  if (conversation.kind === 'saved') return 'saved';
  return row === lastOwn ? deliveryState(conversation, row.item.message) : null;
}

/** Returns how many messages have arrived while the end was out of view. */
function useNewMessageCount(rows: readonly ThreadRow[], isAtEnd: boolean): number {
  const lastKey = rows.at(-1)?.key;
  const [seenKey, setSeenKey] = useState(lastKey);
  if (isAtEnd && seenKey !== lastKey) setSeenKey(lastKey);
  return countMessagesAfter(rows, seenKey);
}

function useHeight(element: RefObject<HTMLElement | null>): number {
  const [height, setHeight] = useState(96);
  useEffect(() => {
    if (!element.current) return;
    const size = new ResizeObserver(([entry]) => setHeight(Math.ceil(entry?.contentRect.height ?? 0)));
    size.observe(element.current);
    return () => size.disconnect();
  }, [element]);
  return height;
}

/** Loads the next older page when the user comes near the top. */
function OlderMessages({ id }: { id: string }) {
  const { t } = useLocale();
  const hasMore = useImStore(
    (state) => state.groupTimelineWindows[id]?.hasMore ?? state.messageWindows[id]?.hasMore ?? false,
  );
  const { nextCursor, status } = useImStore((state) => state.messageWindows[id] ?? EMPTY_MESSAGE_WINDOW);
  return (
    <div className="qv-im-older">
      {/* Each page gets a new element, so that the next one loads if this one doesn't fill the window. In a Group, a
          page may contain no messages at all. */}
      {hasMore && <ThreadTop key={nextCursor} onNear={() => void useImStore.getState().loadMessages(id, true)} />}
      {(status === 'loading' || (hasMore && status !== 'error')) && (
        <span role="status" aria-label={t('messages.loading')}>
          <TypingDots size={4} />
        </span>
      )}
    </div>
  );
}

function ThreadTop({ onNear }: { onNear: () => void }) {
  return <div ref={useWhenNear(onNear, { ahead: '600px 0px', scroller: '.qv-im-scroller' })} />;
}

function HistoryFailure({ id, isFirst }: { id: string; isFirst: boolean }) {
  const { t } = useLocale();
  function retry() {
    const { loadMessages, messageWindows } = useImStore.getState();
    const window = messageWindows[id];
    // Even if messages are shown, the newest page can be missing.
    void loadMessages(id, Boolean(window?.completeThrough && window.hasMore));
  }
  return (
    <div role="alert" className="qv-im-more">
      <AppIcon name="warning" size={14} />
      {isFirst ? t('messages.error.title') : t('messages.error.history')}
      <button type="button" className="qv-link" onClick={retry}>
        {t('messages.retry')}
      </button>
    </div>
  );
}

function EmptyThread({ conversation }: { conversation: ImConversation }): ReactNode {
  const { t } = useLocale();
  const isSaved = conversation.kind === 'saved';
  return (
    <div className="qv-empty-state qv-im-empty">
      <ConversationAvatar conversation={conversation} size={44} />
      <h2 className="qv-empty-state-title">
        {isSaved
          ? t('messages.saved.empty_title')
          : t('messages.thread.empty_title', { name: conversationTitle(conversation) })}
      </h2>
      <p className="qv-empty-state-subtitle">
        {isSaved ? t('messages.saved.empty_body') : t('messages.thread.empty_body')}
      </p>
    </div>
  );
}

function LatestButton({ count, onClick }: { count: number; onClick: () => void }) {
  const { t } = useLocale();
  const label = count
    ? t('messages.timeline.jump_to_latest_with_unread', { count })
    : t('messages.timeline.jump_to_latest');
  return (
    <Button className="qv-im-latest" aria-label={label} title={label} icon="arrowDown" onClick={onClick}>
      {count > 0 && <span className="qv-count">{count}</span>}
    </Button>
  );
}

function Day({ time }: { time: Date }) {
  const { locale } = useLocale();
  return <p className="qv-im-day">{formatDay(time, locale)}</p>;
}

function formatDay(time: Date, locale: string): string {
  const days = Math.round((startOfDay(cloudNow()) - startOfDay(time.getTime())) / 86_400_000);
  if (days < 2) {
    const [first = '', ...rest] = new Intl.RelativeTimeFormat(locale, { numeric: 'auto' }).format(-days, 'day');
    return first.toLocaleUpperCase(locale) + rest.join('');
  }
  const isThisYear = time.getFullYear() === new Date().getFullYear();
  return new Intl.DateTimeFormat(locale, {
    weekday: 'long',
    day: 'numeric',
    month: 'long',
    ...(!isThisYear && { year: 'numeric' }),
  }).format(time);
}

const startOfDay = (time: number) => new Date(time).setHours(0, 0, 0, 0);
