/*
 * Converts messages and their attachments between the records used in the app and their database
 * rows. Blocks are stored as JSON text, with null in place of an empty list. The meta and the
 * connector references are packed into one column by `encodeMessageMeta` and unpacked by
 * `parseMessageMeta`, which also understands an older layout. Attachments are read from a JSON
 * column but written as a list of rows.
 */
import type {
  AttachmentInput,
  AttachmentRow,
  MessageChanges,
  MessageInput,
  MessageRow,
} from '../../../common/bridge/bridgeTypes';
import { isJsonObject } from '../../../common/jsonObject';
import { plainName } from '../../../common/plainName';
import { CONTENT_IS_STORED, storedFileUrl } from '../../../common/storedFileUrl';
import { sanitizeConnectorReferences } from '../../foundation/messageParts/connectorReferences';
import type { Attachment } from '../../foundation/records/attachment';
import type { ContentBlock } from '../../foundation/records/contentBlock';
import type { Message, MessageMeta } from '../../foundation/records/message';
import type { PastedBlock } from '../../foundation/records/pastedBlock';
import { definedColumns, parseJsonColumn, whenDefined } from './columns';

/** Both are stored in the same column. */
type MessageMetaColumn = Pick<Message, 'meta' | 'connectorReferences'>;

/** The fields of a file that are stored. The dimensions of an image aren't, because it can be shown without them. */
type StoredAttachment = Required<Omit<Attachment, 'width' | 'height' | 'origin'>>;

/**
 * The fields of a message that can change. `meta` and `connectorReferences` share a column, so a change must include
 * both or neither. Otherwise the missing one would be lost.
 */
export type MessageUpdate = Partial<
  Omit<Message, 'id' | 'conversationId' | 'role' | 'parentId' | 'createdAt' | keyof MessageMetaColumn>
> &
  (MessageMetaColumn | { [Field in keyof MessageMetaColumn]?: undefined });

export function rowToMessage(row: MessageRow): Message {
  // Missing attachments become an empty list, but missing pasted blocks and content blocks stay
  // null. The content is also passed on to `parseMessageMeta`, because the connector references
  // are checked against it.
  return {
    id: row.id,
    conversationId: row.conversation_id,
    role: row.role,
    content: row.content,
    modelId: row.model_id,
    status: row.status,
    attachments: parseList<AttachmentRow>(row.attachments_json)?.map(rowToAttachment) ?? [],
    pastedBlocks: parseList<PastedBlock>(row.pasted_blocks),
    contentBlocks: parseList<ContentBlock>(row.content_blocks),
    parentId: row.parent_id,
    createdAt: row.created_at,
    ...parseMessageMeta(row.meta, row.content),
  } satisfies Required<Message>;
}

/**
 * Only the timestamps and ids are taken without a default. A message without a role is stored as
 * the user's, and one without a status as complete.
 */
export function messageToRow(message: Message): Required<MessageInput> {
  return {
    id: message.id,
    conversation_id: message.conversationId,
    role: message.role ?? 'user',
    content: message.content ?? '',
    model_id: message.modelId ?? null,
    status: message.status ?? 'complete',
    parent_id: message.parentId ?? null,
    content_blocks: listToColumn(message.contentBlocks),
    meta: encodeMessageMeta(message),
    pasted_blocks: listToColumn(message.pastedBlocks),
    attachments: (message.attachments ?? []).map(attachmentToRow),
    created_at: message.createdAt,
  };
}

export function messageUpdateToRow(changes: MessageUpdate): MessageChanges {
  // Null counts as a change here and undefined doesn't. If both fields are null,
  // `encodeMessageMeta` returns null and the column is cleared; if both are undefined, the column
  // is left out and keeps its value.
  const hasMeta = changes.meta !== undefined || changes.connectorReferences !== undefined;
  return definedColumns<MessageChanges>({
    content: changes.content,
    model_id: changes.modelId,
    status: changes.status,
    content_blocks: whenDefined(changes.contentBlocks, listToColumn),
    meta: hasMeta ? encodeMessageMeta(changes) : undefined,
    pasted_blocks: whenDefined(changes.pastedBlocks, listToColumn),
    attachments: changes.attachments?.map(attachmentToRow),
  });
}

/** Early versions stored only the meta in this column, without `client`. */
export function parseMessageMeta(column: string | null, content: string): MessageMetaColumn {
  const stored = parseJsonColumn(column);
  // A damaged or empty column gives a message without meta, so its text can still be shown.
  if (!isJsonObject(stored)) return { meta: null, connectorReferences: null };
  // Without a `client` object, the whole value is the meta itself. Such a column can't hold
  // references.
  if (!isJsonObject(stored.client)) return { meta: stored as unknown as MessageMeta, connectorReferences: null };
  // The stored references are passed through the sanitizer together with the message's text, and
  // an empty result becomes null below, the same value as for a message that never had any.
  const references = sanitizeConnectorReferences(content, stored.client.connectorReferences);
  return {
    meta: (stored.client.meta as MessageMeta | undefined) ?? null,
    connectorReferences: references.length > 0 ? references : null,
  };
}

export function encodeMessageMeta({ meta, connectorReferences }: Partial<MessageMetaColumn>): string | null {
  // Spreading null, undefined or 0 adds nothing, so a part that is missing or empty leaves no key
  // behind.
  const client = {
    ...(meta && { meta }),
    ...(connectorReferences?.length && { connectorReferences }),
  };
  // With no meta and an empty list of references, `client` is `{}` and the column becomes null.
  // With only a meta, it becomes `{"client":{"meta":…}}`, and that wrapper is how the reader
  // recognizes the current layout.
  return Object.keys(client).length > 0 ? JSON.stringify({ client }) : null;
}

/**
 * Also returns null for valid JSON that isn't a list. The elements aren't checked; their type is
 * the caller's claim.
 */
function parseList<Element>(column: string | null): Element[] | null {
  const list = parseJsonColumn(column);
  return Array.isArray(list) ? list : null;
}

/**
 * Null and an empty list are stored alike, so an empty list of blocks is read back as null. In a
 * partial change, an empty list therefore clears the column.
 */
function listToColumn(list: readonly unknown[] | null): string | null {
  return list?.length ? JSON.stringify(list) : null;
}

function rowToAttachment(row: AttachmentRow): Attachment {
  // A row whose content is stored has a marker instead of a URL. The real URL is built from the
  // ids of the message and the attachment; other URLs are kept as they are.
  return {
    id: row.id,
    fileName: plainName(row.file_name),
    mimeType: row.mime_type,
    sizeBytes: row.size_bytes,
    url: row.url === CONTENT_IS_STORED ? storedFileUrl(row.message_id, row.id) : row.url,
    thumbnailBase64: row.thumbnail_base64,
  } satisfies StoredAttachment;
}

/**
 * The result has neither the message's id nor a creation time, which the return type leaves out on
 * purpose of the type system: the list is nested in the message's own input.
 */
function attachmentToRow(attachment: Attachment): Required<Omit<AttachmentInput, 'created_at'>> {
  return {
    id: attachment.id,
    file_name: attachment.fileName,
    mime_type: attachment.mimeType,
    size_bytes: attachment.sizeBytes,
    url: attachment.url,
    thumbnail_base64: attachment.thumbnailBase64,
  };
}
