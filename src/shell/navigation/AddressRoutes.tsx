import { useEffect, useEffectEvent, useState } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { hasDestinationPage } from '../screens';
import { applyRoute, currentRouteFromStores } from './currentRouteFromStores';
import { bringNotebooks, hasNotebook } from './openNotebook';
import { pathToRoute } from './pathToRoute';
import { type Route, routeToPath } from './routes';
import { tellConnectorReturn } from './tellConnectorReturn';

interface AddressRoutesProps {
  shown: Route;
  /** Called when the page that the address names is there, or what stands in for it. */
  onRestored: () => void;
}

/** In the web build, the address and the main window name the same page, and the browser's own buttons lead back. */
export function AddressRoutes({ shown, onRestored }: AddressRoutesProps) {
  const [isRestored, setIsRestored] = useState(false);
  const tellRestored = useEffectEvent(onRestored);

  useEffect(tellConnectorReturn, []);
  useEffect(() => {
    const onPopState = () => void showAddress();
    window.addEventListener('popstate', onPopState);
    void showAddress().then(() => {
      setIsRestored(true);
      tellRestored();
    });
    return () => window.removeEventListener('popstate', onPopState);
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `shown` comes a moment after the stores, which are asked
  useEffect(() => {
    const path = routeToPath(currentRouteFromStores());
    if (isRestored && path !== window.location.pathname) window.history.pushState(null, '', path);
  }, [shown, isRestored]);

  return null;
}

async function showAddress(): Promise<void> {
  const { pathname } = window.location;
  const route = pathToRoute(pathname);
  // What doesn't come gives way to the page above it.
  await bringTarget(route).catch(() => {});
  if (window.location.pathname !== pathname) return;
  applyRoute(route);
  const path = routeToPath(currentRouteFromStores());
  if (path !== pathname) window.history.replaceState(null, '', path);
}

/** The window starts with the latest conversations only. */
async function bringTarget(route: Route): Promise<void> {
  const { conversations, projects } = useChatStore.getState();
  if (route.kind === 'conversation' && !conversations.some(({ id }) => id === route.id)) {
    const { showWebConversation } = await import('../../sync/cloudSyncServices');
    await showWebConversation(route.id);
  }
  if (route.kind === 'project' && !projects.some(({ id }) => id === route.id)) {
    const { hydrateWebProjects } = await import('../../sync/cloudSyncServices');
    await hydrateWebProjects();
  }
  if (route.kind === 'notebook' && hasDestinationPage('notebooks') && !hasNotebook(route.id)) await bringNotebooks();
}
