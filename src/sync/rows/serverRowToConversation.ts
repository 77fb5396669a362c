/*
 * Translates conversation rows of the server into local fields. Fields that the user can change,
 * counters that the server keeps and field versions are read separately, so that a merge can take
 * one group without the others; a new record combines all three.
 */
import { textOrNull } from '../../../common/jsonObject';
import { nowIso } from '../../foundation/ids';
import type { Conversation } from '../../foundation/records/conversation';
import type { FieldVersions } from '../../mirror/conversationFieldVersions';
import { serverObject } from './serverValues';

type ServerRow = Record<string, unknown>;

/** Returns the local record for a conversation that is new on this device. */
export function serverRowToConversation(id: string, row: ServerRow): Conversation {
  const createdAt = textOrNull(row.created_at) ?? nowIso();
  // The order matters: the zeros and empty values come first, and the server's own fields replace
  // only those that the row has.
  return {
    id,
    storageScope: 'cloud',
    kind: row.kind === 'work' ? 'work' : 'chat',
    ...toSyncedFields(row),
    defaultModelId: '',
    messageCount: 0,
    totalInputTokens: 0,
    totalOutputTokens: 0,
    models: [],
    ...toServerOwnedFields(row),
    fieldVersions: toFieldVersions(row),
    createdAt,
    updatedAt: textOrNull(row.updated_at) ?? createdAt,
  };
}

/**
 * Fields that the row lacks get defaults here, such as '' for the title. A caller with a partial
 * row must check which fields it has, as the merge does with `field in remoteRow`.
 */
export function toSyncedFields(row: ServerRow) {
  return {
    title: textOrNull(row.title) ?? '',
    systemPrompt: textOrNull(row.system_prompt),
    projectId: textOrNull(row.project_id),
    pinned: (row.pinned_at ?? null) !== null,
    starred: Boolean(row.starred),
    archived: Boolean(row.archived),
  };
}

/** Returns the fields that the server counts itself, as far as the row has them. */
export function toServerOwnedFields(row: ServerRow): Partial<Conversation> {
  const { model, message_count, total_input_tokens, total_output_tokens, models, last_message_at } = row;
  // Spreading `false` adds nothing, so a missing or unusable value leaves no key. A
  // `message_count` of 0 is taken, the text '3' is not. A null `last_message_at` is kept as null.
  return {
    ...(textOrNull(model) && { defaultModelId: textOrNull(model) }),
    ...(Number.isFinite(message_count) && { messageCount: message_count as number }),
    ...(Number.isFinite(total_input_tokens) && { totalInputTokens: total_input_tokens as number }),
    ...(Number.isFinite(total_output_tokens) && { totalOutputTokens: total_output_tokens as number }),
    ...(Array.isArray(models) && { models: models.filter((it) => typeof it === 'string') }),
    ...(last_message_at !== undefined && { lastMessageAt: textOrNull(last_message_at) }),
  };
}

export function toFieldVersions(row: ServerRow): FieldVersions {
  // Versions are compared as strings, so others are dropped. If none remain, the merge uses the
  // row's time.
  const versions = Object.entries(serverObject(row.field_versions));
  return Object.fromEntries(versions.filter((entry): entry is [string, string] => typeof entry[1] === 'string'));
}
