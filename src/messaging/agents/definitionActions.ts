/*
 * Loads the user's Agents and their versions page by page and merges them into the store.
 * `hydrate` must run first, because it stores the owner from which the other loads derive their
 * scope. A load takes its scope and a ticket before the request, then drops the response if the
 * scope is out of date. Merged items are kept whatever the ticket, but cursor and status change
 * only if the ticket can claim its list. Announced changes that are still pending decide whether a
 * detail response is new enough.
 */
import { imApi } from '../client/imApi';
import type { AgentDefinition } from '../wire/agents';
import { agentCommandLedger, completeDefinitionCommands } from './agentCommandLedger';
import { mergeAgentDefinitions, mergeAgentVersions, orderAgentDefinitions } from './agentRecords';
import {
  type AgentOwnerScope,
  agentFailureOf,
  beginAgentEpoch,
  claimTicket,
  isAgentOwnerScopeCurrent,
  nextTicket,
  resolveAgentOwnerScope,
  withAgentSignal,
} from './agentScope';
import {
  type AgentDefinitionActions,
  type AgentState,
  type AgentVersionWindow,
  EMPTY_VERSION_WINDOW,
  type GetAgents,
  INITIAL_AGENT_STATE,
  type SetAgents,
} from './agentState';
import { discoverAgentDirects } from './discoverAgentDirects';
import { pendingDefinitionInvalidations, pendingDirectInvalidations, satisfiesDefinition } from './ownerInvalidations';
import { completeHeld, writeChecked } from './writeDefinition';

const PAGE_LIMIT = 50;
const DEFINITION_LIST = 'definitions';

export function definitionActions(set: SetAgents, get: GetAgents): AgentDefinitionActions {
  const isCurrent = (scope: AgentOwnerScope) => isAgentOwnerScopeCurrent(scope, get().ownerId);
  /** The scope for which the Agents were last loaded. */
  let started: AgentOwnerScope | null = null;

  // Begins a new epoch and forgets the announced changes, which a fresh load makes needless.
  // Leaves the store and the ledger alone; the callers decide about those.
  const resetScope = () => {
    beginAgentEpoch();
    pendingDefinitionInvalidations.clear();
    pendingDirectInvalidations.clear();
  };

  // Changes some fields of one Agent's window and keeps the others. A window that doesn't exist
  // yet starts from the empty one.
  const changeWindow = (id: string, change: Partial<AgentVersionWindow>) =>
    set(({ versionWindows }) => ({
      versionWindows: { ...versionWindows, [id]: { ...(versionWindows[id] ?? EMPTY_VERSION_WINDOW), ...change } },
    }));

  return {
    async hydrate(ownerId, force = false) {
      // Without a session for this owner nothing may stay visible, so everything is cleared, the
      // ledger included.
      if (!resolveAgentOwnerScope(ownerId)) {
        get().clear();
        return;
      }
      const isSameOwner = get().ownerId === ownerId;
      const { status } = get();
      // If Messages have restarted in the meantime, the response to the earlier request is ignored: load again.
      const isLoading = status === 'loading' && started !== null && isCurrent(started);
      // Makes repeated calls cheap: a second call for the same owner does nothing while the first
      // is loading or after it is ready. After an error it loads again, and `force` loads in any
      // case.
      if (!force && isSameOwner && (isLoading || status === 'ready')) return;
      // Commands are kept when the same owner loads again, so that an unfinished one can still be
      // repeated under its key.
      if (!isSameOwner) agentCommandLedger.clear();
      resetScope();
      // Resolved again after the reset, which has begun a new epoch. The call above served only as
      // a test.
      const scope = resolveAgentOwnerScope(ownerId);
      started = scope;
      const ticket = nextTicket();
      // For the same owner the definitions stay in the store while loading. Versions and chats are
      // emptied and load anew.
      const emptied = isSameOwner ? { versionWindows: {}, directByConversation: {} } : INITIAL_AGENT_STATE;
      // The owner must be stored before the request, because `isCurrent` compares the scope with
      // the stored one.
      set({ ...emptied, ownerId, status: 'loading', failure: null });
      if (!scope) return;

      const reply = await imApi.ownedAgents(scope.session, { limit: PAGE_LIMIT });
      if (!isCurrent(scope)) return;
      if (!reply.success) {
        // A failure that can't claim the list is ignored, so it doesn't put an error over a newer
        // result.
        if (claimTicket(DEFINITION_LIST, ticket)) set({ status: 'error', failure: agentFailureOf(reply) });
        return;
      }
      const { items } = reply.data;
      const isWritten = writeChecked(set, () =>
        set((state) => withPage(state, reply.data, ticket, { status: 'ready' })),
      );
      if (!isWritten) {
        set({ status: 'error' });
        return;
      }
      items.forEach(completeDefinitionCommands);
      // The status is already `ready` here. Only the promise of `hydrate` waits for the chats.
      await discoverAgentDirects(set, get, scope, items.length);
    },

    async loadMoreDefinitions() {
      const scope = resolveAgentOwnerScope(get().ownerId);
      const { hasMoreDefinitions, nextDefinitionCursor } = get();
      // The flag alone isn't enough: without a cursor the request would start again at the first
      // page.
      if (!scope || !hasMoreDefinitions || !nextDefinitionCursor) return;
      const ticket = nextTicket();
      const reply = await imApi.ownedAgents(scope.session, { cursor: nextDefinitionCursor, limit: PAGE_LIMIT });
      if (!isCurrent(scope)) return;
      if (!reply.success) {
        if (claimTicket(DEFINITION_LIST, ticket)) set({ failure: agentFailureOf(reply) });
        return;
      }
      // No `more` is passed, so the status stays as `hydrate` left it.
      if (writeChecked(set, () => set((state) => withPage(state, reply.data, ticket)))) {
        reply.data.items.forEach(completeDefinitionCommands);
      }
    },

    async loadAgentDetail(id) {
      const scope = resolveAgentOwnerScope(get().ownerId);
      if (!scope) return false;
      const ticket = nextTicket();
      // Each Agent has a list of its own for tickets, so loading one Agent doesn't outdate the
      // load of another. `loadMoreVersions` uses the same name and therefore competes with this
      // load.
      const list = `versions:${id}`;
      changeWindow(id, { status: 'loading', failure: null });
      const fail = (reply: Parameters<typeof agentFailureOf>[0]) => {
        if (claimTicket(list, ticket)) changeWindow(id, { status: 'error', failure: agentFailureOf(reply) });
        return false;
      };

      const reply = await withAgentSignal((signal) => imApi.ownedAgent(scope.session, id, signal));
      if (!isCurrent(scope)) return false;
      if (!reply.success) return fail(reply);
      const { definition, next_versions_cursor, versions_has_more } = reply.data;
      let { versions } = reply.data;
      const activeId = definition.active_version_id;
      // The active version can lie beyond the first page. If the page holds versions 9 to 5 and
      // version 2 is active, version 2 is fetched singly and put in front, so the store has it
      // without further paging.
      if (activeId && !versions.some((version) => version.id === activeId)) {
        const active = await withAgentSignal((signal) => imApi.ownedAgentVersion(scope.session, id, activeId, signal));
        // Checked anew after the second wait, since the owner can change during either request.
        if (!isCurrent(scope)) return false;
        if (!active.success) return fail(active);
        versions = [active.data.version, ...versions];
      }

      let isWhole = false;
      // The merge runs inside the update, so it starts from the state at the time of writing and
      // not from the one before the requests.
      const isWritten = writeChecked(set, () =>
        set((state) => {
          const definitions = mergeAgentDefinitions(state.definitions, [definition]);
          const window = state.versionWindows[id] ?? EMPTY_VERSION_WINDOW;
          const items = mergeAgentVersions(window.items, versions);
          // Stored in either case, because a merged definition is useful even if the versions have
          // to wait.
          const known = { definitions, definitionOrder: orderAgentDefinitions(definitions) };
          // Older than the announced change: the next try loads the rest.
          if (!satisfiesDefinition(definition, items)) return known;
          // The write can succeed and still leave the versions out, so this is noted separately
          // for the result.
          isWhole = true;
          pendingDefinitionInvalidations.delete(id);
          // The cloud marks the end with an empty cursor, which is stored as null.
          const cursor = { nextCursor: next_versions_cursor || null, hasMore: versions_has_more };
          // Without the claim this is false, and spreading false adds nothing: the versions are
          // still merged, but cursor and status stay with the newer request.
          const settled = claimTicket(list, ticket) && { ...cursor, status: 'ready' as const, failure: null };
          return { ...known, versionWindows: { ...state.versionWindows, [id]: { ...window, ...settled, items } } };
        }),
      );
      completeHeld(get(), id);
      return isWritten && isWhole;
    },

    async loadMoreVersions(id) {
      const scope = resolveAgentOwnerScope(get().ownerId);
      const window = get().versionWindows[id];
      // Needs a window with a cursor, so `loadAgentDetail` must have run before. A window that is
      // loading is left alone, which keeps two quick calls from asking for the same page.
      if (!scope || !window?.hasMore || !window.nextCursor || window.status === 'loading') return;
      const ticket = nextTicket();
      const list = `versions:${id}`;
      changeWindow(id, { status: 'loading', failure: null });
      const query = { cursor: window.nextCursor, limit: PAGE_LIMIT };
      const reply = await withAgentSignal((signal) => imApi.ownedAgentVersions(scope.session, id, query, signal));
      if (!isCurrent(scope)) return;
      if (!reply.success) {
        if (claimTicket(list, ticket)) changeWindow(id, { status: 'error', failure: agentFailureOf(reply) });
        return;
      }
      if (pendingDefinitionInvalidations.has(id)) return;
      const { items, next_cursor, has_more } = reply.data;
      writeChecked(set, () => {
        // Read again, because another response may have added versions since `window` was taken.
        const merged = mergeAgentVersions(get().versionWindows[id]?.items ?? [], items);
        const cursor = { nextCursor: next_cursor || null, hasMore: has_more };
        const settled = claimTicket(list, ticket) && { ...cursor, status: 'ready' as const, failure: null };
        changeWindow(id, { items: merged, ...settled });
      });
    },

    clear() {
      resetScope();
      agentCommandLedger.clear();
      set(INITIAL_AGENT_STATE);
    },
  };
}

/**
 * Merges a page into the definitions and orders them anew. The cursor and the fields in `more` are
 * added only if the ticket claims the list, so a late page still contributes its Agents but can't
 * set the cursor back. Call it inside the update, so that `state` is the current one.
 */
function withPage(
  state: AgentState,
  page: { items: AgentDefinition[]; next_cursor: string; has_more: boolean },
  ticket: number,
  more: Partial<AgentState> = {},
): Partial<AgentState> {
  const definitions = mergeAgentDefinitions(state.definitions, page.items);
  const cursor = { nextDefinitionCursor: page.next_cursor || null, hasMoreDefinitions: page.has_more };
  return {
    definitions,
    definitionOrder: orderAgentDefinitions(definitions),
    ...(claimTicket(DEFINITION_LIST, ticket) && { ...cursor, ...more }),
  };
}
