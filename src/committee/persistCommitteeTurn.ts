/*
 * Uploads a committee turn as ordinary messages: first the question, then, if wanted, the reply.
 * What to upload is taken from the chat store at the time of the call, and the uploads wait in a
 * queue per conversation, so two calls for the same conversation can't interleave. A failed upload
 * rejects the call's promise, while `waitForConversationPersistQueue` lets others wait without
 * seeing the failure.
 */
import { useChatStore } from '../chat/chatStore';
import { apiClient } from '../foundation/api/apiClient';
import { messagesApi } from '../foundation/api/messagesApi';
import { isDesktopApp } from '../foundation/device/runtime';
import type { Message } from '../foundation/records/message';
import { createTaskChain, type TaskChain } from '../persistence/createTaskChain';
import type { CommitteeSession } from './committeeState';

/**
 * Keyed by conversation ID. `takeTurn` queues tasks, and `last` is the promise of the newest one.
 */
const chains = new Map<string, { takeTurn: TaskChain; last: Promise<unknown> }>();

interface PersistOptions {
  /** By default, the reply is included when the turn is complete. */
  includeAssistant?: boolean;
  /** Stores a running turn as a stopped one. */
  settleStreamingAssistant?: boolean;
}

/** Uploads the turn from pages without a local database, where no sync does it. Does nothing on the desktop. */
export async function persistCommitteeTurn(session: CommitteeSession, options: PersistOptions = {}): Promise<void> {
  const { conversationId, messageId } = session;
  // Captured before queuing, because the task may run much later. It is compared again around each
  // upload, so that messages of one account aren't sent under another.
  const account = apiClient.captureAccountIdentity();
  const { conversations, messagesMap } = useChatStore.getState();
  const isEphemeral = conversations.some(({ id, ephemeral }) => id === conversationId && ephemeral);
  const messages = messagesMap[conversationId] ?? [];
  const index = messages.findIndex(({ id }) => id === messageId);
  // If the message isn't found, the index is -1, which gives undefined here and ends the function
  // below.
  const turn = messages[index];
  if (isDesktopApp() || !account || isEphemeral || !turn) return;

  // The nearest user message before the turn, so in a long conversation each turn finds its own
  // question.
  const question = messages.slice(0, index).findLast(({ role }) => role === 'user');
  const { includeAssistant = turn.status === 'complete', settleStreamingAssistant } = options;
  // Changes the status in the uploaded copy, not in the store. It matters only together with
  // `includeAssistant: true`, since by default a turn that is still streaming isn't uploaded at
  // all.
  const isSettled = settleStreamingAssistant && turn.status === 'streaming';
  const wanted = [question, includeAssistant && { ...turn, ...(isSettled && { status: 'stopped' as const }) }];
  await enqueueConversationPersist(conversationId, async () => {
    // One after the other: if the question fails, the loop ends and no reply is stored without it.
    for (const message of wanted) {
      apiClient.assertAccountIdentity(account);
      if (message) await save(conversationId, message, { expectedAccountIdentity: account });
    }
    apiClient.assertAccountIdentity(account);
  });
}

/** Resolves once all messages of the conversation that were queued here have reached the cloud, or failed to. */
export async function waitForConversationPersistQueue(conversationId: string): Promise<void> {
  // Covers what was queued before this call. A conversation without an entry resolves at once.
  await chains.get(conversationId)?.last.catch(() => {});
}

function enqueueConversationPersist(conversationId: string, task: () => Promise<void>): Promise<void> {
  const takeTurn = chains.get(conversationId)?.takeTurn ?? createTaskChain();
  const last = takeTurn(task).finally(() => {
    // Only the newest task may remove the entry. If an earlier one did, the next call would start
    // a second chain beside the tasks still waiting.
    if (chains.get(conversationId)?.last === last) chains.delete(conversationId);
  });
  chains.set(conversationId, { takeTurn, last });
  return last;
}

async function save(
  conversationId: string,
  message: Message,
  options: Parameters<typeof messagesApi.create>[2],
): Promise<void> {
  const { id, role, content, modelId, status, meta, contentBlocks } = message;
  // Missing token counts are sent as null, while a count of 0 stays 0. The keys for blocks and
  // meta are left out entirely when there is nothing to send.
  const body = {
    id,
    role,
    content,
    model: modelId,
    status,
    usage_input_tokens: meta?.promptTokens ?? null,
    usage_output_tokens: meta?.completionTokens ?? null,
    ...(contentBlocks && { content_blocks: contentBlocks }),
    ...(meta && { meta: { ...meta } }),
  };
  const reply = await messagesApi.create(conversationId, body, options);
  // Turns an unsuccessful reply into a rejection, which stops the task's remaining uploads.
  if (!reply.success) throw new Error(reply.error.message || 'Unable to save committee message');
}
