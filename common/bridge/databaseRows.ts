// The rows of the local database as its channels return them, and the input of these channels. Columns that end in
// `_json`, and others marked as JSON, contain JSON text, which the host stores without reading it. Times are ISO
// strings in UTC.

/** SQLite has no booleans. */
export type Flag = 0 | 1;

export interface ConversationRow {
  id: string;
  storage_scope: 'cloud' | 'device';
  kind: 'chat' | 'work';
  title: string;
  project_id: string | null;
  /** A conversation of a notebook is listed only there. */
  notebook_id: string | null;
  pinned: Flag;
  starred: Flag;
  archived: Flag;
  default_model_id: string | null;
  system_prompt: string | null;
  /** JSON object: the time of the last change of each synced field. */
  field_versions: string;
  message_count: number;
  total_input_tokens: number;
  total_output_tokens: number;
  /** JSON array of model ids. */
  models: string;
  created_at: string;
  updated_at: string;
  deleted_at: string | null;
}

export type ConversationInput = RowInput<Omit<ConversationRow, 'deleted_at'>, 'id'>;
export type ConversationChanges = Partial<Omit<ConversationRow, 'id' | 'kind' | 'created_at' | 'deleted_at'>>;

/** The position of a conversation in the list. */
export type ConversationPlace = Pick<ConversationRow, 'pinned' | 'updated_at' | 'id'>;

export interface AttachmentRow {
  id: string;
  message_id: string;
  file_name: string;
  mime_type: string;
  size_bytes: number;
  /** When read, `CONTENT_IS_STORED` takes the place of a longer `data:` URL. */
  url: string;
  thumbnail_base64: string | null;
  created_at: string;
}

export type AttachmentInput = RowInput<
  Omit<AttachmentRow, 'message_id'>,
  'id' | 'file_name' | 'mime_type' | 'size_bytes' | 'url'
>;

export interface MessageRow {
  id: string;
  conversation_id: string;
  role: 'user' | 'assistant' | 'system';
  content: string;
  model_id: string | null;
  status: 'pending' | 'streaming' | 'complete' | 'stopped' | 'error';
  parent_id: string | null;
  /** JSON array of content blocks. */
  content_blocks: string | null;
  /** JSON object. */
  meta: string | null;
  /** JSON array of pasted blocks. */
  pasted_blocks: string | null;
  created_at: string;
  deleted_at: string | null;
  /** JSON array of `AttachmentRow`. */
  attachments_json: string;
}

export type MessageInput = RowInput<
  Omit<MessageRow, 'deleted_at' | 'attachments_json'>,
  'id' | 'conversation_id' | 'role'
> & { attachments?: AttachmentInput[] | null };

/** With `keeps_local_files`, attachments that the cloud doesn't have are kept in addition to those in the list. */
export type RemoteMessageInput = MessageInput & { keeps_local_files?: boolean };

/** `attachments`, if set, replaces the message's attachments. One with an empty `url` keeps its stored content. */
export type MessageChanges = Partial<
  Omit<MessageRow, 'id' | 'conversation_id' | 'role' | 'parent_id' | 'created_at' | 'deleted_at' | 'attachments_json'>
> & { attachments?: AttachmentInput[] };

export type MessageState = Pick<MessageRow, 'id' | 'role' | 'status' | 'model_id' | 'created_at'>;

export interface MessageSearchHit {
  id: string;
  conversation_id: string;
  content: string;
  created_at: string;
  /** Smaller is better. */
  relevance: number;
}

export interface ReconciledSnapshot {
  removedIds: string[];
  preservedPendingIds: string[];
}

export interface ProjectRow {
  id: string;
  name: string;
  description: string;
  instructions: string | null;
  created_at: string;
  updated_at: string;
  deleted_at: string | null;
}

export type ProjectInput = RowInput<ProjectRow, 'id' | 'name'>;
export type ProjectChanges = Partial<Omit<ProjectRow, 'id' | 'created_at'>>;

export interface ProjectFileRow {
  id: string;
  project_id: string;
  file_name: string;
  file_size: number;
  mime_type: string;
  url: string;
  extracted_text: string;
  /** The length of the whole text, even if only the beginning is stored. */
  char_count: number;
  created_at: string;
}

export type ProjectFileInput = RowInput<
  ProjectFileRow,
  'id' | 'project_id' | 'file_name' | 'file_size' | 'mime_type' | 'url'
>;

export interface MemoryRow {
  id: string;
  scope_type: 'global' | 'conversation';
  category: string;
  content: string;
  source: 'auto' | 'manual';
  project_id: string | null;
  conversation_id: string | null;
  source_conversation_id: string | null;
  related_conversation_ids_json: string;
  conversation_count: number;
  created_at: string;
  updated_at: string;
  deleted_at: string | null;
}

export type MemoryInput = RowInput<Omit<MemoryRow, 'deleted_at'>, 'id' | 'category' | 'content'>;
export type MemoryChanges = Partial<Omit<MemoryRow, 'id' | 'created_at' | 'updated_at' | 'deleted_at'>>;

export interface ProviderRow {
  id: string;
  provider: string;
  /** Decrypted. Empty if none is stored. */
  api_key: string;
  base_url: string | null;
  is_verified: Flag;
  enabled: Flag;
  created_at: string;
  updated_at: string;
}

export type ProviderInput = RowInput<Omit<ProviderRow, 'created_at' | 'updated_at'>, 'id' | 'provider' | 'api_key'>;

/** Replaces everything that is stored for the provider. */
export interface ProviderConfigurationInput extends ProviderInput {
  custom_models: { model_id: string; display_name: string; supports_thinking: Flag }[];
  discovered_models: { model_id: string; display_name: string; context_window?: number; capabilities: string[] }[];
}

export interface CustomModelRow {
  id: string;
  provider_config_id: string;
  model_id: string;
  display_name: string;
  supports_thinking: Flag;
  created_at: string;
}

export type CustomModelInput = RowInput<
  Omit<CustomModelRow, 'created_at'>,
  'id' | 'provider_config_id' | 'model_id' | 'display_name'
>;

export interface DiscoveredModelRow {
  id: string;
  provider_config_id: string;
  model_id: string;
  display_name: string;
  context_window: number;
  capabilities_json: string;
  discovered_at: string;
}

export interface CommitteePresetRow {
  id: string;
  name: string;
  model_ids_json: string;
  icon: string;
  sort_order: number;
  created_at: string;
  updated_at: string;
}

export type CommitteePresetInput = RowInput<
  Omit<CommitteePresetRow, 'created_at' | 'updated_at'>,
  'id' | 'name' | 'model_ids_json'
>;

/** A local change for the cloud. Changes are pushed in the order of their ids. */
export interface SyncLogEntry {
  id: number;
  table_name: string;
  row_id: string;
  operation: 'INSERT' | 'UPDATE' | 'DELETE';
  /** JSON of the change. */
  payload: string | null;
  created_at: string;
  synced_at: string | null;
  /** When it was first sent. If it is still unsynced, the response was lost, and the cloud may have it. */
  sent_at: string | null;
}

export type SyncLogInput = RowInput<
  Omit<SyncLogEntry, 'id' | 'created_at' | 'synced_at' | 'sent_at'>,
  'table_name' | 'row_id' | 'operation'
>;

/** A message and its entry in the sync log, stored in one transaction. */
export interface PersistMessageCreate {
  create: MessageInput;
  /** The fields that `create` changes if the message is already stored. */
  duplicateUpdate: (keyof MessageChanges)[];
  syncLog: SyncLogInput | null;
}

export interface PersistMessageUpdate {
  id: string;
  update: MessageChanges;
  syncLog: SyncLogInput | null;
}

export interface PersistDeletion {
  id: string;
  syncLog: SyncLogInput | null;
}

/** The whole conversation as it is in the app, and its entry in the sync log. */
/** Records from the cloud, which are stored together or not at all. */
export interface PulledRecords {
  conversations: PersistConversation[];
  messages: RemoteMessageInput[];
}

export interface PersistConversation {
  conversation: ConversationInput;
  syncLog: SyncLogInput | null;
}

export interface PersistProject {
  project: ProjectInput;
  syncLog: SyncLogInput | null;
}

/** A part of a file's `data:` URL. The message and its attachment must be stored before. */
export interface FilePart {
  messageId: string;
  fileId: string;
  /** Parts are numbered from 0 and must arrive in order. */
  index: number;
  text: string;
  isLast: boolean;
}

/** The host fills in a default for every optional column that is absent or null. */
type RowInput<Row, Required extends keyof Row> = Pick<Row, Required> & {
  [Column in Exclude<keyof Row, Required>]?: Row[Column] | null;
};
