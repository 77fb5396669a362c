import { useEffect, useRef } from 'react';
import type { MainWindowEvents } from '../../../common/bridge/bridgeTypes';
import { sendMascotQuickAsk, sendQuickAskMessage } from './sendQuickAskMessage';
import { usePublishedSession } from './usePublishedSession';

/** A question that arrives before the chat is open waits; of more than these, the oldest are dropped. */
const MAX_WAITING = 10;

/** Brings what the user asks in the popups and at the mascot into the chat. */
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
