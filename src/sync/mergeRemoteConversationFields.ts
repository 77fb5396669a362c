import type { Conversation } from '../foundation/records/conversation';
import {
  type FieldVersions,
  SYNCED_CONVERSATION_FIELDS,
  type SyncedConversationField,
} from '../mirror/conversationFieldVersions';
import { toSyncedFields } from './rows/serverRowToConversation';

export interface MergedConversationFields {
  /** What changes in the local conversation. */
  patch: Partial<Conversation>;
  appliedFields: SyncedConversationField[];
  mergedFieldVersions: FieldVersions;
  changed: boolean;
}

/** Takes the fields that were changed later in the cloud than here. On equal times the local value stays. */
export function mergeRemoteConversationFields(
  remoteRow: Record<string, unknown>,
  remoteVersions: FieldVersions,
  remoteUpdatedAt: string,
  localVersions: FieldVersions,
  localUpdatedAt: string,
): MergedConversationFields {
  // With no version at all the row's own time counts. Among others, a field without one was never changed.
  const missingVersion = Object.keys(remoteVersions).length > 0 ? '' : remoteUpdatedAt;
  const remoteVersion = (field: string) => remoteVersions[field] ?? missingVersion;
  const remoteFields = toSyncedFields(remoteRow);
  const fields = Object.keys(SYNCED_CONVERSATION_FIELDS) as SyncedConversationField[];
  const appliedFields = fields.filter(
    (field) => field in remoteRow && remoteVersion(field) > (localVersions[field] ?? localUpdatedAt),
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
