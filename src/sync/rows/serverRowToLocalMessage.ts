/*
 * Turns one raw message row from the cloud into the message record that the app works with. A row
 * is rejected only for an empty id, an empty conversation id or an unknown role; other bad fields
 * fall back to a default or null, so they don't cost the whole message. Columns that may be JSON
 * strings are decoded first, then list entries are filtered one by one, and last the separately
 * stored reasoning is merged into the content blocks.
 */
import { isJsonObject, textOrNull } from '../../../common/jsonObject';
import type { ServerAttachmentRow } from '../../foundation/api/messagesApi';
import { nowIso } from '../../foundation/ids';
import { sanitizeConnectorReferences } from '../../foundation/messageParts/connectorReferences';
import type { Attachment } from '../../foundation/records/attachment';
import type { ContentBlock } from '../../foundation/records/contentBlock';
import type { Message, MessageMeta, MessageRole, MessageStatus } from '../../foundation/records/message';
import type { PastedBlock } from '../../foundation/records/pastedBlock';
import { serverList, serverObject } from './serverValues';

/**
 * Typed as `unknown[]` so that `includes` accepts an unchecked value from the row, while
 * `satisfies` still has the compiler check the entries against the union.
 */
const ROLES: readonly unknown[] = ['user', 'assistant', 'system'] satisfies MessageRole[];
const STATUSES: readonly unknown[] = ['pending', 'streaming', 'complete', 'error', 'stopped'] satisfies MessageStatus[];

/** Returns the message of a row from the cloud, or null for an invalid row. */
export function serverRowToLocalMessage(row: Record<string, unknown>): Message | null {
  const { id, conversation_id, role } = row;
  if (!isFilled(id) || !isFilled(conversation_id) || !ROLES.includes(role)) return null;
  const meta = serverObject(row.meta);
  // `meta` is the cloud's own column and also carries the reasoning; `client` is the part of it
  // that the sending app wrote.
  const client = serverObject(meta.client);
  const uploaded = toAttachments(row.attachments);
  // The client's list counts only if no file of the cloud is valid. A single cloud row without a
  // `url` is filtered out, so the client's list is used then too.
  const attachments = uploaded.length > 0 ? uploaded : toClientAttachments(client.attachments);
  const status = STATUSES.includes(row.status) ? (row.status as MessageStatus) : 'complete';
  // The image arrived after the failure was stored, so the error text no longer applies.
  const isLateImage = status === 'error' && attachments.some((it) => it.origin === 'generated');
  // Emptied before the references and blocks are derived, so that `withReasoning` can't turn the
  // outdated error text into a text block.
  const content = isLateImage ? '' : (textOrNull(row.content) ?? '');
  const references = sanitizeConnectorReferences(content, client.connectorReferences);
  // Only checks that the entries are objects; the cast doesn't prove that their fields exist.
  const pastedBlocks = serverList(client.pastedBlocks).filter(isJsonObject) as unknown as PastedBlock[];
  // An unreadable `created_at` parses to NaN, which `||` turns into undefined for `nowIso`. The
  // client's own meta wins over the token counts of the row.
  return {
    id,
    conversationId: conversation_id,
    role: role as MessageRole,
    content,
    modelId: textOrNull(row.model) || null,
    status: isLateImage ? 'complete' : status,
    attachments,
    parentId: textOrNull(client.parentId),
    // In a single format, because times are compared as strings.
    createdAt: nowIso(Date.parse(String(row.created_at)) || undefined),
    meta: (client.meta as MessageMeta | undefined) ?? toUsage(row),
    contentBlocks: withReasoning(id, content, toContentBlocks(row.content_blocks), meta),
    pastedBlocks: pastedBlocks.length > 0 ? pastedBlocks : null,
    connectorReferences: references.length > 0 ? references : null,
  };
}

/** Returns the files that the cloud stores for a message. */
export function toAttachments(rows: unknown): Attachment[] {
  // The `?.` in the filter drops null entries, so the mapping can read fields directly. Width and
  // height are left out entirely unless they are numbers.
  return (serverList(rows) as Partial<ServerAttachmentRow>[])
    .filter((row) => isFilled(row?.id) && isFilled(row.url))
    .map((row) => ({
      id: row.id as string,
      fileName: textOrNull(row.file_name) ?? '',
      mimeType: textOrNull(row.mime_type) ?? '',
      sizeBytes: typeof row.file_size === 'number' ? row.file_size : 0,
      url: row.url as string,
      thumbnailBase64: textOrNull(row.thumbnail_url) || null,
      ...(typeof row.width === 'number' && { width: row.width }),
      ...(typeof row.height === 'number' && { height: row.height }),
      origin: row.origin === 'generated' ? 'generated' : 'user',
    }));
}

/** Returns the files as listed by the app that sent the message. */
function toClientAttachments(records: unknown): Attachment[] {
  // The spread keeps further fields of the record as they came; the fields after it must follow it
  // to replace unchecked values.
  return (serverList(records) as (Partial<Attachment> | null)[])
    .filter((record) => isFilled(record?.id) && isFilled(record.url))
    .map((record) => ({
      ...(record as Attachment),
      fileName: textOrNull(record?.fileName) ?? '',
      mimeType: textOrNull(record?.mimeType) ?? '',
      sizeBytes: typeof record?.sizeBytes === 'number' ? record.sizeBytes : 0,
      thumbnailBase64: textOrNull(record?.thumbnailBase64),
    }));
}

/** Drops invalid blocks and keeps the others. */
function toContentBlocks(blocks: unknown): ContentBlock[] {
  return serverList(blocks).filter(isContentBlock);
}

/** Checks the parts that the renderer expects in each type of block. */
const HAS_ITS_PARTS: Record<ContentBlock['type'], (block: Record<string, unknown>) => boolean> = {
  text: ({ text }) => typeof text === 'string',
  thinking: ({ text }) => typeof text === 'string',
  // All three lists are needed: a search block with steps and queries but no sources is dropped.
  web_search: ({ steps, queries, sources }) => [steps, queries, sources].every(Array.isArray),
  tool_use: () => true,
  tool_result: ({ output }) => typeof output === 'string',
  committee: ({ responses, summary }) =>
    Array.isArray(responses) && responses.every(isJsonObject) && isJsonObject(summary),
};

/**
 * `Object.hasOwn` ignores inherited names, so a block of type "toString" counts as unknown and is
 * kept, instead of calling a method of the prototype.
 */
function isContentBlock(block: unknown): block is ContentBlock {
  if (!isJsonObject(block) || !isFilled(block.type)) return false;
  // Keeps blocks of unknown types, which later versions of the app can show.
  return !Object.hasOwn(HAS_ITS_PARTS, block.type) || HAS_ITS_PARTS[block.type as ContentBlock['type']](block);
}

/** Adds the reasoning of a reply that the server finished, which is stored outside the blocks. */
function withReasoning(
  messageId: string,
  content: string,
  blocks: ContentBlock[],
  { reasoning, reasoning_ms }: Record<string, unknown>,
): ContentBlock[] | null {
  // Blank reasoning counts as none, and an existing thinking block wins, so the reasoning never
  // appears twice.
  const isMissing = textOrNull(reasoning)?.trim() && !blocks.some((block) => block.type === 'thinking');
  if (!isMissing) return blocks.length > 0 ? blocks : null;
  const thinking: ContentBlock = {
    type: 'thinking',
    blockId: `${messageId}-reasoning`,
    text: reasoning as string,
    isStreaming: false,
    durationMs: typeof reasoning_ms === 'number' && reasoning_ms > 0 ? reasoning_ms : 0,
  };
  // The reasoning goes first. With no blocks, the content needs a text block of its own beside it:
  // message "m1" with content "Hi" gives "m1-reasoning" and "m1-text". The ids derive from the
  // message id, so converting the row again yields the same ones.
  if (blocks.length > 0) return [thinking, ...blocks];
  if (!content.trim()) return [thinking];
  return [thinking, { type: 'text', blockId: `${messageId}-text`, text: content, isStreaming: false }];
}

/**
 * One numeric count is enough. With 120 input tokens and no output count, the result is 120 and 0,
 * because `Number(undefined)` is NaN.
 */
function toUsage({ usage_input_tokens, usage_output_tokens }: Record<string, unknown>): MessageMeta | null {
  if (typeof usage_input_tokens !== 'number' && typeof usage_output_tokens !== 'number') return null;
  return {
    promptTokens: Number(usage_input_tokens) || 0,
    completionTokens: Number(usage_output_tokens) || 0,
    timeToFirstTokenMs: 0,
    totalTimeMs: 0,
  };
}

function isFilled(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}
