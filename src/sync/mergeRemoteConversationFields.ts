import type { Conversation } from '../foundation/records/conversation';
import {
  type FieldVersions,
  SYNCED_CONVERSATION_FIELDS,
  type SyncedConversationField,
} from '../mirror/conversationFieldVersions';
import { toSyncedFields } from './rows/serverRowToConversation';

interface MergedConversationFields {
  /** The changes for the local conversation. */
  patch: Partial<Conversation>;
  appliedFields: SyncedConversationField[];
  mergedFieldVersions: FieldVersions;
  changed: boolean;
}

/**
 * Last write wins, per field: takes the fields that were changed later in the cloud than here. At equal times the
 * cloud's value wins, because only the cloud can decide for all devices.
 */
export function mergeRemoteConversationFields(
  remoteRow: Record<string, unknown>,
  remoteVersions: FieldVersions,
  remoteUpdatedAt: string,
  localVersions: FieldVersions,
  localUpdatedAt: string,
): MergedConversationFields {
  const remoteVersion = (field: string) => versionOf(field, remoteVersions, remoteUpdatedAt);
  const remoteFields = toSyncedFields(remoteRow);
  const fields = Object.keys(SYNCED_CONVERSATION_FIELDS) as SyncedConversationField[];
  const appliedFields = fields.filter(
    (field) =>
      field in remoteRow &&
      remoteVersion(field) !== '' &&
      remoteVersion(field) >= versionOf(field, localVersions, localUpdatedAt),
  );
  return {
    patch: Object.fromEntries(
      appliedFields.map((field) => [
        SYNCED_CONVERSATION_FIELDS[field],
        remoteFields[SYNCED_CONVERSATION_FIELDS[field]],
      ]),
    ),
    appliedFields,
    mergedFieldVersions: {
      ...localVersions,
      ...Object.fromEntries(appliedFields.map((field) => [field, remoteVersion(field)])),
    },
    changed: appliedFields.length > 0,
  };
}

/**
 * Returns when a field was changed. Without any versions, that is the conversation's own time. If only other fields
 * have versions, this one was never changed.
 */
function versionOf(field: string, versions: FieldVersions, updatedAt: string): string {
  return versions[field] ?? (Object.keys(versions).length > 0 ? '' : updatedAt);
}
