import { useEffect, useLayoutEffect, useRef } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { DockedComposer } from './DockedComposer';
import { MessageStream } from './MessageStream';
import './ConversationView.css';

/** The open conversation with its message field. */
export function ConversationView() {
  const conversationId = useChatStore((state) => state.selectedConversationId);
  const messages = useChatStore((state) => conversationId && state.messagesMap[conversationId]);
  const streamingId = useChatStore((state) =>
    conversationId ? (state.streamingMap[conversationId]?.assistantMessageId ?? null) : null,
  );
  useDeselectMissing(conversationId);

  const view = useRef<HTMLDivElement>(null);
  const dock = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (!dock.current) return;
    const sizes = new ResizeObserver(([entry]) => {
      const height = entry?.borderBoxSize[0]?.blockSize ?? 0;
      view.current?.style.setProperty('--qv-composer-overlay-h', `${Math.ceil(height)}px`);
    });
    sizes.observe(dock.current);
    return () => sizes.disconnect();
  }, []);

  return (
    <div ref={view} className="qv-conversation-view">
      {conversationId && messages && (
        <MessageStream
          key={conversationId}
          conversationId={conversationId}
          messages={messages}
          streamingId={streamingId}
        />
      )}
      <DockedComposer ref={dock} className="qv-conversation-composer" />
    </div>
  );
}

/** A conversation can vanish while it is open: deleted here, or on another device. */
function useDeselectMissing(conversationId: string | null): void {
  const isMissing = useChatStore(
    ({ conversations }) => conversationId !== null && !conversations.some(({ id }) => id === conversationId),
  );
  useEffect(() => {
    if (!isMissing) return;
    console.warn(`[ConversationView] Selected conversation ${conversationId} no longer exists, deselecting.`);
    useChatStore.setState({ selectedConversationId: null });
  }, [isMissing, conversationId]);
}
