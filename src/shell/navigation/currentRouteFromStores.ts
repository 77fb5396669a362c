/*
 * Translates between the stores and a route, in both directions. Reading asks the stores from the
 * most specific page to the least and ends at the start page. Applying first resolves the wanted
 * route to one that can be shown, compares it with the current one, and changes the stores only if
 * they differ. The two directions must agree: a route that was applied should be read back as the
 * same route, because the URL and the history are both updated from what is read.
 */
import { useChatStore } from '../../chat/chatStore';
import { messagesAvailable } from '../../foundation/account/messagesAvailable';
import { useUserStore } from '../../foundation/account/userStore';
import { ADVANCED_WORKSPACE_ENABLED } from '../../foundation/buildFlags';
import { type MessagesLocation, useAppAreaStore } from '../../places/appAreaStore';
import { useCommunityPlace } from '../../places/communityPlace';
import { openImageCreation } from '../../workspace/newChatActions';
import { hasDestinationPage } from '../screens';
import { hasNotebook, openNotebook, openNotebookId } from './openNotebook';
import { type Route, routesEqual } from './routes';

const HOME: Route = { kind: 'home' };
const INBOX: Route = { kind: 'messages', location: { kind: 'section', section: 'inbox' } };

/** Returns the route of the page that the stores show now. */
export function currentRouteFromStores(): Route {
  const { area, messagesLocation } = useAppAreaStore.getState();
  // The area goes first, because the chat store keeps its own view while Messages is shown. If
  // Messages isn't available, the workspace decides.
  if (area === 'messages' && messagesAvailable()) {
    return { kind: 'messages', location: messagesLocation };
  }

  const chat = useChatStore.getState();
  if (chat.chatView === 'community' && hasDestinationPage('community')) {
    return { kind: 'community', location: useCommunityPlace.getState().location };
  }
  // An open notebook has to be found before the general check for destinations, which would return
  // the list of notebooks instead. While none is open, the id is null and that check applies.
  const notebookId = chat.chatView === 'notebooks' ? openNotebookId() : null;
  if (notebookId) return { kind: 'notebook', id: notebookId };
  if (hasDestinationPage(chat.chatView)) return { kind: 'destination', view: chat.chatView };
  const selected = chat.conversations.find(({ id }) => id === chat.selectedConversationId);
  // An ephemeral conversation gets no route with its id, so neither the URL nor the history can
  // name it.
  if (selected && !selected.ephemeral) return { kind: 'conversation', id: selected.id };
  if (chat.activeProjectId && ADVANCED_WORKSPACE_ENABLED) return { kind: 'project', id: chat.activeProjectId };
  // The surface for a new chat counts only while nothing is selected. A selected ephemeral chat is
  // therefore 'home', even if the surface is still 'image'.
  return { kind: !selected && !chat.anonymousMode && chat.newChatSurface === 'image' ? 'image' : 'home' };
}

/** Shows a route, or the closest page that still exists. */
export function applyRoute(wanted: Route): void {
  const route = resolveRoute(wanted);
  // Compared after resolving: if a deleted conversation resolves to the start page and that is
  // already shown, the stores stay untouched.
  if (routesEqual(route, currentRouteFromStores())) return;
  const { openWorkspace, openMessages } = useAppAreaStore.getState();
  if (route.kind === 'messages') {
    openMessages(route.location);
  } else {
    openWorkspace();
    showInWorkspace(route);
  }
}

function showInWorkspace(route: Exclude<Route, { kind: 'messages' }>): void {
  const chat = useChatStore.getState();
  switch (route.kind) {
    case 'home':
      // An anonymous chat has no route of its own, so it has this one. Returning from another page must not end it.
      if (chat.conversations.some((it) => it.ephemeral && it.id === chat.selectedConversationId)) {
        chat.setChatView('conversation');
      } else {
        chat.exitProject();
        chat.deselectConversation();
      }
      break;
    case 'image':
      openImageCreation();
      break;
    case 'conversation':
      chat.selectConversation(route.id);
      break;
    case 'project':
      chat.enterProject(route.id);
      break;
    case 'notebook':
      openNotebook(route.id);
      chat.setChatView('notebooks');
      break;
    case 'destination':
      // The notebook store can still have a notebook open from before. Unless it is closed, the
      // stores would be read back as that notebook, not as the list.
      if (route.view === 'notebooks') openNotebook(null);
      chat.setChatView(route.view);
      break;
    case 'community':
      useCommunityPlace.getState().open(route.location);
      chat.setChatView('community');
      break;
    default:
      // A new kind of route fails the type check here until it has a case.
      route satisfies never;
  }
}

/** Returns the route, or that of the page above it if it was deleted or isn't part of this build. */
function resolveRoute(route: Route): Route {
  const { conversations, projects } = useChatStore.getState();
  switch (route.kind) {
    case 'home':
    case 'image':
      return route;
    case 'conversation':
      return conversations.some(({ id, ephemeral }) => id === route.id && !ephemeral) ? route : HOME;
    case 'project':
      if (ADVANCED_WORKSPACE_ENABLED && projects.some(({ id }) => id === route.id)) return route;
      // Goes through the destination, so its own check applies too. Without an entry for
      // 'projects' in `DESTINATION_PAGES`, the result is the start page.
      return resolveRoute({ kind: 'destination', view: 'projects' });
    case 'notebook':
      // Before the notebook store is loaded, no notebook is found and the route leads to the list.
      // Load the notebooks first if the route comes from a URL.
      return hasNotebook(route.id) ? route : resolveRoute({ kind: 'destination', view: 'notebooks' });
    case 'destination':
      return hasDestinationPage(route.view) ? route : HOME;
    case 'messages':
      if (!messagesAvailable()) return HOME;
      return hasLocation(route.location) ? route : INBOX;
    case 'community':
      return hasDestinationPage('community') ? route : HOME;
    default:
      return route satisfies never;
  }
}

/** An account can have Messages without Agents. */
function hasLocation({ kind }: MessagesLocation): boolean {
  // Only the two kinds for agents depend on the account. Whether a thread or an agent with this id
  // exists isn't checked.
  return (kind !== 'agents' && kind !== 'agent') || useUserStore.getState().accountFeatures.messages.agentsEnabled;
}
