/*
 * Shows the selected conversation above its message field, and bridges the time until its messages
 * are loaded. The selected id goes through `useLoadedConversation`, and everything displayed
 * depends on the id that returns, which can lag behind the selection. That id leads to the
 * messages, a loading indicator or a notice that the conversation is unreadable. The height of the
 * message field is measured and handed to the styles as a custom property.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { ChatState } from '../../chat/chatState';
import { useChatStore } from '../../chat/chatStore';
import { useCommitteeSessions } from '../../committee/turn/useCommitteeSessions';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { DockedComposer } from './DockedComposer';
import { MessageStream } from './MessageStream';
import { UnreadableConversation } from './UnreadableConversation';
import './ConversationView.css';

/** How long the previous conversation stays visible while the next one is loading from the disk. */
const SWITCH_PATIENCE_MS = 250;

/** The open conversation with its message field. */
export function ConversationView() {
  const { t } = useLocale();
  const selectedId = useChatStore((state) => state.selectedConversationId);
  useDeselectMissing(selectedId);
  const shownId = useLoadedConversation(selectedId);
  // Undefined means not loaded yet, while an empty list is a loaded conversation without messages.
  const messages = useChatStore((state) => (shownId ? shownMessages(state, shownId) : undefined));
  const streamingId = useChatStore((state) =>
    shownId ? (state.streamingMap[shownId]?.assistantMessageId ?? null) : null,
  );

  useCommitteeSessions(shownId);

  const isUnreadable = useChatStore((state) => shownId !== null && state.unreadableConversations[shownId] === true);
  const view = useRef<HTMLDivElement>(null);
  const dock = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    // An unreadable conversation has no message field. The effect depends on `isUnreadable` so
    // that a field that comes back is observed again.
    if (isUnreadable || !dock.current) return;
    const sizes = new ResizeObserver(([entry]) => {
      const height = entry?.borderBoxSize[0]?.blockSize ?? 0;
      // Rounded up, so that 131.2 becomes 132px and no fraction of a pixel is left out.
      view.current?.style.setProperty('--qv-composer-overlay-h', `${Math.ceil(height)}px`);
    });
    sizes.observe(dock.current);
    return () => sizes.disconnect();
  }, [isUnreadable]);

  return (
    <div ref={view} className="qv-conversation-view">
      {shownId && messages && (
        <MessageStream key={shownId} conversationId={shownId} messages={messages} streamingId={streamingId} />
      )}
      {shownId && !messages && !isUnreadable && (
        <div className="qv-conversation-loading" role="status" aria-label={t('common.loading')}>
          <AppIcon name="loading" size={20} className="qv-spin" />
        </div>
      )}
      {shownId && isUnreadable && <UnreadableConversation conversationId={shownId} />}
      {!isUnreadable && <DockedComposer ref={dock} className="qv-conversation-composer" />}
    </div>
  );
}

function shownMessages({ messagesMap, latestMessages }: ChatState, conversationId: string) {
  return messagesMap[conversationId] ?? latestMessages[conversationId];
}

/**
 * Returns the previous conversation until the selected one is loaded, or takes too long, so that no empty page flashes.
 */
function useLoadedConversation(selectedId: string | null): string | null {
  // Asks about the selected conversation, not the one that is still shown.
  const isLoaded = useChatStore((state) => selectedId !== null && shownMessages(state, selectedId) !== undefined);
  const [shownId, setShownId] = useState(selectedId);
  // Setting state during rendering makes React render again at once, before the old conversation
  // is painted once more. The condition keeps it from looping.
  if (isLoaded && shownId !== selectedId) setShownId(selectedId);
  useEffect(() => {
    // If the messages arrive after 100 ms, they are shown then. If they take 400 ms, the loading
    // indicator fills the time from 250 on. Deselecting also takes effect only after this delay.
    const timer = setTimeout(() => setShownId(selectedId), SWITCH_PATIENCE_MS);
    return () => clearTimeout(timer);
  }, [selectedId]);
  return shownId;
}

/** Deselects a conversation that is deleted while it is open, here or on another device. */
function useDeselectMissing(conversationId: string | null): void {
  const isMissing = useChatStore(
    ({ conversations }) => conversationId !== null && !conversations.some(({ id }) => id === conversationId),
  );
  // An effect, because the store must not be changed while rendering.
  useEffect(() => {
    if (!isMissing) return;
    console.warn(`[ConversationView] Selected conversation ${conversationId} no longer exists, deselecting.`);
    useChatStore.getState().deselectConversation();
  }, [isMissing, conversationId]);
}
