import { useEffect } from 'react';
import type { ActiveStream } from '../../chat/chatState';
import { useChatStore } from '../../chat/chatStore';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import type { Message } from '../../foundation/records/message';
import { messageArtifacts } from '../blocks/messageFences';
import { openArtifactFence } from '../blocks/openArtifactFence';

/**
 * The artifacts that each running reply has opened. Not part of the component's state, because the user may look at
 * another conversation in the meantime.
 */
const openedByStream = new WeakMap<ActiveStream, Set<number>>();

/**
 * Opens each artifact of a streaming reply in the side panel as soon as it has content, unless the user has switched
 * that off. Drawings are shown in the reply itself.
 */
export function useAutoOpenArtifacts(message: Message, isLive: boolean): void {
  useEffect(() => {
    const { id, conversationId } = message;
    const stream = useChatStore.getState().streamingMap[conversationId];
    if (!isLive || !stream || !useAppSettingsStore.getState().artifactsEnabled) return;
    const opened = openedByStream.get(stream) ?? new Set();
    openedByStream.set(stream, opened);

    for (const fence of messageArtifacts(message)) {
      const isDrawing = fence.artifact.type === 'svg' || fence.artifact.type === 'mermaid';
      const isEmpty = !fence.closed && !fence.content;
      if (isDrawing || isEmpty || opened.has(fence.fenceIndex)) continue;
      opened.add(fence.fenceIndex);
      openArtifactFence(fence, conversationId, id);
    }
  }, [message, isLive]);
}
