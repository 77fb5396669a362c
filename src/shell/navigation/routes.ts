import type { CommunityLocation, CommunitySection } from '../../messaging/community/communityState';
import type { MessagesListSection, MessagesLocation } from '../appAreaStore';

/** The pages of the workspace other than conversations; each is a `chatView` of the chat store. */
export const DESTINATION_PATHS = {
  community: '/community',
  favorites: '/favorites',
  'all-chats': '/chats',
  'file-library': '/files',
  'web-library': '/bookmarks',
  reading: '/reading',
  notes: '/notes',
  connectors: '/connectors',
  projects: '/projects',
  notebooks: '/notebooks',
} as const;

export type DestinationView = keyof typeof DESTINATION_PATHS;

const DESTINATION_VIEWS = Object.keys(DESTINATION_PATHS) as DestinationView[];

/** What the main window shows. */
export type Route =
  | { kind: 'home' | 'image' }
  | { kind: 'conversation' | 'project' | 'notebook'; id: string }
  | { kind: 'destination'; view: DestinationView }
  | { kind: 'messages'; location: MessagesLocation }
  | { kind: 'community'; location: CommunityLocation };

const HOME: Route = { kind: 'home' };
const COMMUNITY_SECTIONS: readonly CommunitySection[] = ['following', 'discover', 'saved', 'spaces', 'inbox'];
const MESSAGES_SECTIONS: readonly MessagesListSection[] = ['inbox', 'unread', 'requests', 'contacts', 'archived'];

/** One address for each route, so two routes are equal when their paths are. */
export function routeToPath(route: Route): string {
  switch (route.kind) {
    case 'home':
      return '/';
    case 'image':
      return '/image';
    case 'conversation':
      return `/c/${encodeURIComponent(route.id)}`;
    case 'project':
      return `/projects/${encodeURIComponent(route.id)}`;
    case 'notebook':
      return `/notebooks/${encodeURIComponent(route.id)}`;
    case 'destination':
      return DESTINATION_PATHS[route.view];
    case 'messages':
      return `/messages${messagesPath(route.location)}`;
    case 'community':
      return `/community${communityPath(route.location)}`;
    default:
      return route satisfies never;
  }
}

function messagesPath(location: MessagesLocation): string {
  switch (location.kind) {
    case 'section':
      return location.section === 'inbox' ? '' : `/${location.section}`;
    case 'agents':
      return '/agents';
    case 'agent':
      return `/agents/${encodeURIComponent(location.agentId)}`;
    case 'thread':
      return `/t/${encodeURIComponent(location.conversationId)}`;
    default:
      return location satisfies never;
  }
}

function communityPath(location: CommunityLocation): string {
  switch (location.kind) {
    case 'section':
      return location.section === 'following' ? '' : `/${location.section}`;
    case 'space':
      return `/spaces/${encodeURIComponent(location.space_id)}`;
    case 'discussion':
      return `/discussions/${encodeURIComponent(location.discussion_id)}`;
    default:
      return location satisfies never;
  }
}

export function routesEqual(a: Route, b: Route): boolean {
  return routeToPath(a) === routeToPath(b);
}

/** The route that an address of the web build names; home for any other address. */
export function pathToRoute(path: string): Route {
  const segments = path.replace(/\/$/, '').split('/').slice(1).map(decodeSegment);
  const [area, id] = segments;
  if (area === 'messages') return messagesRoute(segments.slice(1));
  if (area === 'community') return communityRoute(segments.slice(1));
  if (area === 'image' && id === undefined) return { kind: 'image' };
  if (area === 'c' && id) return { kind: 'conversation', id };
  if (area === 'projects' && id) return { kind: 'project', id };
  if (area === 'notebooks' && id) return { kind: 'notebook', id };
  const view = DESTINATION_VIEWS.find((it) => id === undefined && DESTINATION_PATHS[it] === `/${area}`);
  return view ? { kind: 'destination', view } : HOME;
}

function messagesRoute([place = 'inbox', id, ...rest]: string[]): Route {
  if (rest.length > 0) return HOME;
  if (place === 'agents') {
    return { kind: 'messages', location: id ? { kind: 'agent', agentId: id } : { kind: 'agents' } };
  }
  if (place === 't' && id) return { kind: 'messages', location: { kind: 'thread', conversationId: id } };
  const section = MESSAGES_SECTIONS.find((it) => it === place && id === undefined);
  return section ? { kind: 'messages', location: { kind: 'section', section } } : HOME;
}

function communityRoute([place = 'following', id, ...rest]: string[]): Route {
  if (rest.length > 0) return HOME;
  if (place === 'spaces' && id) return { kind: 'community', location: { kind: 'space', space_id: id } };
  if (place === 'discussions' && id) return { kind: 'community', location: { kind: 'discussion', discussion_id: id } };
  const section = COMMUNITY_SECTIONS.find((it) => it === place && id === undefined);
  return section ? { kind: 'community', location: { kind: 'section', section } } : HOME;
}

function decodeSegment(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}
