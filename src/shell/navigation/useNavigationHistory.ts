/*
 * Feeds the navigation history from the stores and applies its routes back to them. A change in a
 * store schedules a capture, which reads the current route a moment later and records it if it is
 * new. Going back or forward moves the history first, then the stores, then corrects the history
 * to the page that really opened.
 */
import { useEffect, useState, useSyncExternalStore } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { useAppAreaStore } from '../../places/appAreaStore';
import { useCommunityPlace } from '../../places/communityPlace';
import { applyRoute, currentRouteFromStores } from './currentRouteFromStores';
import { NavigationHistory } from './NavigationHistory';
import { watchNotebooks } from './openNotebook';
import type { Route } from './routes';

const ROUTE_FIELDS = [
  'selectedConversationId',
  'chatView',
  'activeProjectId',
  'newChatSurface',
  'anonymousMode',
] as const;

/** Records every page that the main window shows, and goes back and forward between them. */
export function useNavigationHistory() {
  // Created in the state initializer, so the history survives renders and `captureSoon` stays the
  // same function for the effects.
  const [{ history, captureSoon }] = useState(startHistory);
  const { current, canNavigateBack, canNavigateForward } = useSyncExternalStore(history.subscribe, history.getSnapshot);

  useEffect(() => {
    const stopChat = useChatStore.subscribe((state, previous) => {
      // The other fields of the chat store don't affect the route, so their changes are skipped. A
      // field that `currentRouteFromStores` starts to read belongs in this list.
      if (ROUTE_FIELDS.some((field) => state[field] !== previous[field])) captureSoon();
    });
    const stopArea = useAppAreaStore.subscribe(captureSoon);
    const stopCommunity = useCommunityPlace.subscribe(captureSoon);
    return () => {
      stopChat();
      stopArea();
      stopCommunity();
    };
  }, [captureSoon]);

  const isInNotebooks = useChatStore((state) => state.chatView === 'notebooks');
  useEffect(() => (isInNotebooks ? watchNotebooks(captureSoon) : undefined), [isInNotebooks, captureSoon]);

  function go(route: Route | null) {
    if (!route) return;
    applyRoute(route);
    // If the route was deleted, another page is shown now. Replacing the entry also makes the
    // capture that follows find an equal route, so the way forward is kept.
    history.replaceCurrent(currentRouteFromStores());
  }

  return {
    current,
    canNavigateBack,
    canNavigateForward,
    navigateBack: () => go(history.navigateBack()),
    navigateForward: () => go(history.navigateForward()),
  };
}

function startHistory() {
  const history = new NavigationHistory(currentRouteFromStores());
  let isScheduled = false;
  function captureSoon(): void {
    if (isScheduled) return;
    isScheduled = true;
    // Delayed, because one action of the user often changes the stores several times.
    queueMicrotask(() => {
      // Reset before capturing, so that a change made by a listener schedules a new capture.
      isScheduled = false;
      history.capture(currentRouteFromStores());
    });
  }
  return { history, captureSoon };
}

export type NavigationControls = Omit<ReturnType<typeof useNavigationHistory>, 'current'>;
