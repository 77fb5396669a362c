import { imApi } from '../client/imApi';
import { createImCommandId } from '../client/imRequests';
import {
  isAgentDirect,
  isUsable,
  messagesFeatures,
  upsertConversations,
  withConversationFirst,
  withConversations,
} from '../conversationList';
import { failureOf, isSameAccount, removedConversationSet } from '../imRuntime';
import type { GetIm, ImConversationActions, SetIm } from '../imState';
import { compareImSequences } from '../wire/imSequences';
import { withInstallationRecovery } from './installationRecovery';

export const IM_PAGE_LIMIT = 40;

export function conversationActions(set: SetIm, get: GetIm): ImConversationActions {
  return {
    async loadMoreConversations() {
      const { session, hasMoreConversations, nextConversationCursor } = get();
      if (!session || !hasMoreConversations || !nextConversationCursor) return;
      const query = { cursor: nextConversationCursor, limit: IM_PAGE_LIMIT };
      const result = await withInstallationRecovery(get, set, session, (it) => imApi.conversations(it, query));
      if (!result.reply.success || get().session !== result.session) return;
      const { items, next_cursor, has_more } = result.reply.data;
      const found = items.filter((it) => !removedConversationSet.has(it.id));
      set(({ conversations, conversationOrder }) => ({
        // Adds only new conversations: the feed keeps the others up to date, and this page may be older.
        conversations: upsertConversations(
          conversations,
          found.filter(({ id }) => !conversations[id]),
        ),
        conversationOrder: [...new Set([...conversationOrder, ...found.filter(isUsable).map(({ id }) => id)])],
        nextConversationCursor: next_cursor || null,
        hasMoreConversations: has_more,
      }));
    },

    async ensureConversation(id) {
      const { session, conversations } = get();
      if (conversations[id]) return true;
      if (!session || removedConversationSet.has(id)) return false;
      const result = await withInstallationRecovery(get, set, session, (it) => imApi.conversation(it, id));
      if (!result.reply.success || get().session !== result.session || removedConversationSet.has(id)) return false;
      const conversation = result.reply.data;
      if (!isUsable(conversation)) return false;
      set((state) => ({
        conversations: upsertConversations(state.conversations, [conversation]),
        conversationOrder: [...new Set([...state.conversationOrder, conversation.id])],
      }));
      return true;
    },

    async createDirect(handle) {
      const { session } = get();
      const name = handle.trim();
      if (!session || !name) return null;
      const found = await withInstallationRecovery(get, set, session, (it) => imApi.resolveActor(it, name));
      if (!isSameAccount(found.session, get())) return null;
      if (!found.reply.success) {
        set({ syncFailure: failureOf(found.reply) });
        return null;
      }
      const actorRef = found.reply.data.actor_ref;
      const key = createImCommandId();
      const opened = await withInstallationRecovery(get, set, found.session, (it) =>
        imApi.createDirect(it, actorRef, key),
      );
      if (!isSameAccount(opened.session, get())) return null;
      if (!opened.reply.success) {
        set({ syncFailure: failureOf(opened.reply) });
        return null;
      }
      const conversation = opened.reply.data;
      if (removedConversationSet.has(conversation.id)) return null;
      set((state) => withConversationFirst(state, conversation));
      return conversation.id;
    },

    async ensureSaved() {
      const { session, conversations } = get();
      const known = Object.values(conversations).find(({ kind }) => kind === 'saved');
      if (known) return known.id;
      if (!session) return null;
      const key = createImCommandId();
      const { reply, session: answered } = await withInstallationRecovery(get, set, session, (it) =>
        imApi.ensureSaved(it, key),
      );
      if (!isSameAccount(answered, get())) return null;
      if (!reply.success) {
        set({ syncFailure: failureOf(reply) });
        return null;
      }
      if (reply.data.kind !== 'saved') {
        set({ syncFailure: { code: 'IM_PROTOCOL_INVALID' } });
        return null;
      }
      if (removedConversationSet.has(reply.data.id)) return null;
      const conversation = reply.data;
      set((state) => withConversationFirst(state, conversation));
      return conversation.id;
    },

    async advanceRead(id, sequence) {
      const { session, conversations } = get();
      const conversation = conversations[id];
      const canRead = conversation?.kind !== 'saved' && conversation?.capabilities.includes('receipt.read');
      if (!session || !conversation || !canRead || !isUsable(conversation)) return;
      const target = sequence ?? conversation.head_timeline_seq;
      if (compareImSequences(target, conversation.preferences.last_read_timeline_seq) <= 0) return;
      const { reply, session: answered } = await withInstallationRecovery(get, set, session, (it) =>
        imApi.advanceRead(it, id, target),
      );
      if (!reply.success || get().session !== answered) return;
      const readSeq = reply.data.effective_timeline_seq;
      set((state) => {
        const current = state.conversations[id];
        if (!current) return {};
        const isAtHead = compareImSequences(readSeq, current.head_timeline_seq) >= 0;
        const preferences = { ...current.preferences, last_read_timeline_seq: readSeq };
        // For an earlier message only the cloud knows the unread count. It sends that with the next change.
        const read = { ...current, preferences, ...(isAtHead && { unread_count: '0' }) };
        return { conversations: { ...state.conversations, [id]: read } };
      });
    },

    async updateHandle(handle) {
      const { session } = get();
      const name = handle.trim().replace(/^@/, '');
      if (!session || !name) return false;
      set({ handleStatus: 'loading', handleFailure: null });
      const { reply, session: answered } = await withInstallationRecovery(get, set, session, (it) =>
        imApi.updateHandle(it, name),
      );
      if (get().session !== answered) return false;
      const record = reply.success ? (reply.data as Record<string, unknown> | undefined) : undefined;
      if (typeof record?.handle !== 'string') {
        set({ handleStatus: 'error', handleFailure: failureOf(reply) });
        return false;
      }
      const { handle: chosen } = record;
      set(({ viewer }) => ({
        handle: record,
        viewer: viewer && { ...viewer, handle: chosen },
        handleStatus: 'ready',
      }));
      return true;
    },

    admitAgentDirectConversation(session, conversation) {
      const { id } = conversation;
      const state = get();
      const isWanted = state.session === session && state.ownerId === session.accountId;
      if (!isWanted || !messagesFeatures().agentsEnabled || !isAgentDirect(conversation)) return false;
      if (removedConversationSet.has(id)) return false;
      const held = state.conversations[id];
      if (held && (!isAgentDirect(held) || held.peer.id !== conversation.peer.id)) {
        set({ syncStatus: 'error', syncFailure: { code: 'IM_PROTOCOL_INVALID' } });
        return false;
      }
      const isNewer = !held || compareImSequences(conversation.head_timeline_seq, held.head_timeline_seq) > 0;
      set((current) => withConversations(current, isNewer ? [conversation] : []));
      return true;
    },
  };
}
