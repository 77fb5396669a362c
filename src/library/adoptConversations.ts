import { useChatStore } from '../chat/chatStore';
import { loadWholeList } from '../foundation/api/listAllPages';
import { messagesApi } from '../foundation/api/messagesApi';
import { type Notebook, notebooksApi } from '../foundation/api/notebooksApi';
import { serverRowToLocalMessage } from '../sync/rows/serverRowToLocalMessage';

/** The conversations of each notebook, as long as their number stays the same. */
const linkedIds = new Map<string, { count: number; ids: string[] }>();
/** Conversations that were saved to a notebook, but not started there. */
const savedIds = new Set<string>();

/**
 * Finds the conversations that were started in a notebook on another device. The sync doesn't transfer their notebooks,
 * so they would be listed with all others.
 */
export async function adoptConversations(notebooks: readonly Notebook[], isWanted: () => boolean): Promise<void> {
  for (const { id: notebookId, conversation_count: count = 0 } of notebooks) {
    if (count > 0 && linkedIds.get(notebookId)?.count !== count) {
      const links = await loadWholeList('conversations of a notebook', (page) =>
        notebooksApi.listConversations(notebookId, page),
      );
      if (links) linkedIds.set(notebookId, { count, ids: links.map((link) => link.conversation_id) });
    }
    for (const id of count > 0 ? (linkedIds.get(notebookId)?.ids ?? []) : []) {
      const isStartedThere = isWithoutNotebook(id) && (await wasStartedInNotebook(id));
      if (!isWanted()) return;
      if (isStartedThere && isWithoutNotebook(id)) setNotebook(id, notebookId);
    }
  }
}

function isWithoutNotebook(id: string): boolean {
  return useChatStore.getState().conversations.some((it) => it.id === id && !it.notebookId);
}

/** Returns false for conversations that were only saved to a notebook. They stay in all lists. */
async function wasStartedInNotebook(conversationId: string): Promise<boolean> {
  if (savedIds.has(conversationId)) return false;
  // The messages may not be on this device yet.
  const reply = await messagesApi.list(conversationId, { limit: 1, direction: 'asc' });
  const first = reply.success && serverRowToLocalMessage({ ...reply.data.items[0] });
  if (!first) return false; // it may still be on its way to the cloud
  const { meta, pastedBlocks } = first;
  // Earlier versions only added the sources, if the notebook had any.
  const isStartedThere = meta?.startsInNotebook ?? pastedBlocks?.some(({ origin }) => origin === 'notebook-source');
  if (!isStartedThere) savedIds.add(conversationId);
  return isStartedThere ?? false;
}

function setNotebook(id: string, notebookId: string): void {
  useChatStore.setState(({ conversations }) => ({
    conversations: conversations.map((it) => (it.id === id ? { ...it, notebookId } : it)),
  }));
}
