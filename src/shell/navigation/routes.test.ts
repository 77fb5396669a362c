/*
 * Checks that the parser and the writer of paths fit together. The first table holds paths in the
 * exact form that the app writes, so each is tested in both directions. The second holds paths
 * that are only read, because writing their routes gives a different path.
 */
import { expect, test } from 'vitest';
import { pathToRoute } from './pathToRoute';
import { type Route, routeToPath } from './routes';

test.each<[string, Route]>([
  ['/', { kind: 'home' }],
  ['/image', { kind: 'image' }],
  ['/c/a%2Fb', { kind: 'conversation', id: 'a/b' }],
  ['/projects', { kind: 'destination', view: 'projects' }],
  ['/projects/p1', { kind: 'project', id: 'p1' }],
  ['/notebooks/n1', { kind: 'notebook', id: 'n1' }],
  ['/chats', { kind: 'destination', view: 'all-chats' }],
  ['/messages', { kind: 'messages', location: { kind: 'section', section: 'inbox' } }],
  ['/messages/unread', { kind: 'messages', location: { kind: 'section', section: 'unread' } }],
  ['/messages/agents/a1', { kind: 'messages', location: { kind: 'agent', agentId: 'a1' } }],
  ['/messages/t/t1', { kind: 'messages', location: { kind: 'thread', conversationId: 't1' } }],
  ['/community', { kind: 'community', location: { kind: 'section', section: 'following' } }],
  ['/community/inbox', { kind: 'community', location: { kind: 'section', section: 'inbox' } }],
  ['/community/spaces/s1', { kind: 'community', location: { kind: 'space', space_id: 's1' } }],
  ['/community/discussions/a%2Fb', { kind: 'community', location: { kind: 'discussion', discussion_id: 'a/b' } }],
])('%s converts to its route, and back', (path, route) => {
  expect(pathToRoute(path)).toEqual(route);
  // Without this direction, a page opened from its URL could get another URL at once.
  expect(routeToPath(route)).toBe(path);
});

// '/c/' loses its slash and then has no id, so it leads home. '100%' is kept as the id, but would
// be written as '100%25'.
test.each([
  ['/c/', { kind: 'home' }],
  ['/messages/agents/a1/more', { kind: 'home' }],
  ['/unknown', { kind: 'home' }],
  ['/chats/', { kind: 'destination', view: 'all-chats' }],
  ['/c/100%', { kind: 'conversation', id: '100%' }],
])('%s leads to the closest route', (path, route) => {
  expect(pathToRoute(path)).toEqual(route);
});
