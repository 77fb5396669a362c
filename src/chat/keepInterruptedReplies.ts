import type { StoreApi } from 'zustand';
import { CLOUD_MODEL_PREFIX } from '../foundation/cloudModels';
import type { ChatStore } from './chatStore';

/**
 * A reply that streams while the window closes ends as a stopped one, which is stored with the text that has arrived. The
 * cloud finishes its replies without us, and a half of one must not take the place of the whole.
 */
export function keepInterruptedReplies(chat: Pick<StoreApi<ChatStore>, 'getState'>): void {
  globalThis.window?.addEventListener?.('pagehide', () => {
    const { streamingMap, messagesMap, stopStreaming } = chat.getState();
    for (const [conversationId, { assistantMessageId }] of Object.entries(streamingMap)) {
      const reply = messagesMap[conversationId]?.find((it) => it.id === assistantMessageId);
      if (!reply?.modelId?.startsWith(CLOUD_MODEL_PREFIX)) stopStreaming(conversationId);
    }
  });
}
