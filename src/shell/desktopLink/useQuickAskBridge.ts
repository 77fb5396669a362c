import { useEffect, useRef } from 'react';
import type { MainWindowEvents } from '../../../common/bridge/bridgeTypes';
import { sendMascotQuickAsk, sendQuickAskMessage } from './sendQuickAskMessage';
import { usePublishedSession } from './usePublishedSession';

/** How many questions can wait for the chat to open. If there are more, the oldest are dropped. */
const MAX_WAITING = 10;

/** Sends the user's questions from the popups and the mascot to the chat. */
export function useQuickAskBridge(isEnabled: boolean): void {
  usePublishedSession(isEnabled);
  useRequests('quick-ask:receive-message', 'Quick Ask message', isEnabled, sendQuickAskMessage);
  useRequests('desktop-zibbo:receive-quick-ask', 'Pet Quick Ask', isEnabled, sendMascotQuickAsk);
}

function useRequests<Event extends 'quick-ask:receive-message' | 'desktop-zibbo:receive-quick-ask'>(
  channel: Event,
  name: string,
  isEnabled: boolean,
  send: (request: MainWindowEvents[Event]) => Promise<void>,
) {
  const waiting = useRef<MainWindowEvents[Event][]>([]);
  const canSend = useRef(false);

  useEffect(() => {
    canSend.current = isEnabled;
    if (!isEnabled) return;
    for (const request of waiting.current.splice(0)) {
      send(request).catch((error: unknown) => console.error(`[desktop] Queued ${name} failed:`, error));
    }
  }, [isEnabled, name, send]);

  useEffect(
    () =>
      window.desktopBridge?.on(channel, (request) => {
        if (canSend.current) {
          send(request).catch((error: unknown) => console.error(`[desktop] ${name} failed:`, error));
        } else {
          waiting.current = [...waiting.current, request].slice(-MAX_WAITING);
        }
      }),
    [channel, name, send],
  );
}
