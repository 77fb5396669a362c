import { useEffect } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { readDraft } from '../../composer/composerDrafts';
import { isModalOpen } from '../../kit/dialogs/useModalFocus';
import { useAppAreaStore } from '../../places/appAreaStore';

/** How long the user must have been reading a reply without using the keyboard or the mouse. */
const CALM_MS = 3000;

/**
 * Offers the keys for Quick Ask where the desktop has to ask the user. Its question takes the keyboard, so it waits
 * until the user is reading a reply and has written nothing yet.
 */
export function useShortcutOffer(isChatOpen: boolean): void {
  useEffect(() => {
    if (!isChatOpen || !window.desktopBridge) return;
    let timer: ReturnType<typeof setTimeout> | undefined;

    function waitForCalm() {
      clearTimeout(timer);
      timer = setTimeout(offer, CALM_MS);
    }
    function offer() {
      timer = undefined;
      const { selectedConversationId: id, chatView, isConversationStreaming } = useChatStore.getState();
      if (!id || isConversationStreaming(id) || !document.hasFocus()) return;
      if (isModalOpen() || chatView !== 'conversation' || useAppAreaStore.getState().area !== 'workspace') return;
      const { text, blocks, attachments } = readDraft(id);
      if (text || blocks.length > 0 || attachments.length > 0) return;
      stop();
      window.desktopBridge?.invoke('quick-ask:offer-keys').catch(() => {}); // the host logs why
    }
    const handleInput = () => {
      if (timer) waitForCalm();
    };
    const unsubscribe = useChatStore.subscribe(({ selectedConversationId: id, streamingMap }, before) => {
      if (id && before.streamingMap[id] && !streamingMap[id]) waitForCalm();
    });
    const inputs = ['keydown', 'pointerdown', 'wheel'] as const;
    for (const input of inputs) window.addEventListener(input, handleInput, { capture: true, passive: true });

    function stop() {
      clearTimeout(timer);
      unsubscribe();
      for (const input of inputs) window.removeEventListener(input, handleInput, { capture: true });
    }
    return stop;
  }, [isChatOpen]);
}
