// What crosses the bridge between the pages and the host. Pages read this file with `import type`, so it imports
// nothing and holds no code.

/** The answer of the data, profile, session, device and file channels. They answer failures, they do not throw them. */
export type IpcResult<Data = undefined> =
  | { success: true; data?: Data; filePath?: string; tempPath?: string }
  | { success: false; error?: string; errorCode?: string; canceled?: boolean; cancelled?: boolean };

export type DesktopPlatform = 'darwin' | 'win32' | 'linux';

export interface UpdateState {
  supported: boolean;
  phase: 'unsupported' | 'idle' | 'checking' | 'available' | 'up-to-date' | 'downloading' | 'downloaded' | 'error';
  currentVersion: string;
  availableVersion?: string;
  releaseName?: string;
  releaseNotes?: string;
  releaseDate?: string;
  /** 0 to 100. */
  percent?: number;
  transferredBytes?: number;
  totalBytes?: number;
  bytesPerSecond?: number;
  errorCode?: 'network' | 'invalid-release' | 'download' | 'unknown';
}

export type UpdateOperationResult = { success: true } | { success: false; errorCode?: UpdateState['errorCode'] };

export interface DeviceInfo {
  id: string;
  name: string;
  platform: string;
  createdAt: string;
}

export type ProfileBootstrapStatus =
  | 'active'
  | 'signed-out'
  | 'refresh-required'
  | 'session-invalid'
  | 'verification-unavailable'
  | 'configuration-invalid'
  | 'secure-storage-unavailable'
  | 'legacy-profile-recovery'
  | 'legacy-profile-unreadable'
  | 'profile-error';

/** What the host found when it opened the account's local profile. */
export interface ProfileBootstrapState {
  status: ProfileBootstrapStatus;
  /** Only while active. */
  storageKind?: 'account' | 'legacy';
}

/** Whether the profile of an old release may become the signed-in account's. */
export type LegacyClaimAssessment =
  | {
      status: 'blocked';
      reason:
        | 'identity-conflict'
        | 'binding-invalid'
        | 'bound-to-other-account'
        | 'bound-to-other-authority'
        | 'already-bound'
        | 'profile-pristine'
        | 'profile-unreadable';
      requiresSecondConfirmation: false;
    }
  | { status: 'authority-unverified'; evidence: 'legacy-account-binding'; requiresSecondConfirmation: true }
  | { status: 'verified'; evidence: 'legacy-user-id' | 'legacy-user-email'; requiresSecondConfirmation: false }
  | { status: 'unverified'; evidence: null; requiresSecondConfirmation: true };

/** The user's answer to the assessment. */
export type LegacyClaimConfirmation =
  'verified-identity' | 'manual-unverified' | 'authority-binding' | 'pristine-profile';

export interface SessionModelEntry {
  id: string;
  displayName: string;
  provider: string;
  [more: string]: unknown;
}

/** What the main window publishes for the popups. Signed out: empty lists and an empty current id. */
export interface DesktopSessionSnapshot {
  authenticated: boolean;
  catalog: SessionModelEntry[];
  pinnedModelIds: string[];
  availableApiModelIds: string[];
  currentModelId: string;
}

export type MascotActivityKind = 'ready' | 'thinking' | 'deep-thinking' | 'executing' | 'done' | 'error' | 'cancelled';

export interface MascotPresentation {
  mode: 'chat' | 'work';
  conversationId: string;
  title: string;
  detail: string | null;
  indicator: 'busy' | 'waiting' | 'paused' | 'done' | 'error' | 'stopped';
  status: string;
}

export interface MascotActivityUpdate {
  activity: MascotActivityKind;
  turnId: string | null;
  presentation: MascotPresentation | null;
}

export interface MascotActivity extends MascotActivityUpdate {
  locale: string;
  revision: number;
  /** Milliseconds since the epoch. */
  updatedAt: number;
}

/** SQLite has no booleans. */
export type Flag = 0 | 1;

// The rows of the local database, as its channels answer them, and what the channels take. Columns that end in
// `_json`, and the others marked so, hold JSON text, which the host stores unread. Times are ISO texts in UTC.

export interface ConversationRow {
  id: string;
  storage_scope: 'cloud' | 'device';
  kind: 'chat' | 'work';
  title: string;
  project_id: string | null;
  pinned: Flag;
  starred: Flag;
  archived: Flag;
  default_model_id: string | null;
  system_prompt: string | null;
  /** JSON object: synced field to the time of its last change. */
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

export interface AttachmentRow {
  id: string;
  message_id: string;
  file_name: string;
  mime_type: string;
  size_bytes: number;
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

/** `attachments`, when given, replaces the message's attachments. */
export type MessageChanges = Partial<
  Pick<MessageRow, 'content' | 'model_id' | 'status' | 'content_blocks' | 'meta' | 'pasted_blocks'>
> & { attachments?: AttachmentInput[] };

export interface MessageSearchHit {
  id: string;
  conversation_id: string;
  content: string;
  created_at: string;
  /** The smaller, the better. */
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
  /** Of the whole file; more than the stored text has when that was cut. */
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
  /** Decrypted; empty when none is stored. */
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

/** One local change on its way to the cloud. They are pushed in the order of their ids. */
export interface SyncLogEntry {
  id: number;
  table_name: string;
  row_id: string;
  operation: 'INSERT' | 'UPDATE' | 'DELETE';
  /** JSON of the change. */
  payload: string | null;
  created_at: string;
  synced_at: string | null;
}

export type SyncLogInput = RowInput<
  Omit<SyncLogEntry, 'id' | 'created_at' | 'synced_at'>,
  'table_name' | 'row_id' | 'operation'
>;

/** A message write and its entry in the sync log, stored together or not at all. */
export interface PersistMessageCreate {
  create: MessageInput;
  /** Applied instead when the message is stored already. */
  duplicateUpdate: MessageChanges;
  syncLog: SyncLogInput | null;
}

export interface PersistMessageUpdate {
  id: string;
  update: MessageChanges;
  syncLog: SyncLogInput | null;
}

export interface PersistMessageDelete {
  id: string;
  syncLog: SyncLogInput | null;
}

/** The host fills in a default for every optional column that is absent or null. */
type RowInput<Row, Required extends keyof Row> = Pick<Row, Required> & {
  [Column in Exclude<keyof Row, Required>]?: Row[Column] | null;
};

export type Unsubscribe = () => void;

/** The main window's only way to the host: the global `desktopBridge`. */
export interface DesktopBridge {
  getPlatform(): DesktopPlatform;
  getVersion(): Promise<string>;
  desktopUpdate: {
    getState(): Promise<UpdateState>;
    check(): Promise<UpdateOperationResult>;
    download(): Promise<UpdateOperationResult>;
    restart(): Promise<UpdateOperationResult>;
    onStateChanged(callback: (state: UpdateState) => void): Unsubscribe;
    onOpen(callback: () => void): Unsubscribe;
  };
  copyImageToClipboard(bytes: Uint8Array): Promise<IpcResult>;
  saveImage(bytes: Uint8Array, defaultFileName: string): Promise<IpcResult>;
  saveFile(bytes: Uint8Array, defaultFileName: string, kind: string): Promise<IpcResult>;
  savePdf(html: string, defaultFileName: string): Promise<IpcResult>;
  copyFileToClipboard(bytes: Uint8Array, fileName: string, mimeType: string): Promise<IpcResult>;
  stageFile(bytes: Uint8Array, fileName: string, mimeType: string): Promise<IpcResult>;
  showItemInFolder(path: string): Promise<unknown>;
  openFile(bytes: Uint8Array, fileName: string): Promise<IpcResult>;
  setTrafficLightPosition(x: number, y: number): Promise<unknown>;
  send(channel: string, payload?: unknown): void;
  invoke<Answer = unknown>(channel: string, ...args: unknown[]): Promise<Answer>;
  // biome-ignore lint/suspicious/noExplicitAny: each channel has arguments of its own, which the listener names.
  on(channel: string, callback: (...args: any[]) => void): Unsubscribe;
}

/** The same global in the popups, with fewer members. */
export type PopupBridge = Pick<DesktopBridge, 'getPlatform' | 'copyImageToClipboard' | 'invoke' | 'on' | 'send'>;

export interface MascotLayout {
  /** From the window's left edge to the mascot's square. */
  petOffsetX: number;
  petSize: number;
  revision: number;
}

/** Where the pointer is while the mascot's window lets the mouse through, in the coordinates of its content. */
export interface MascotPointerSample {
  inside: boolean;
  clientX: number;
  clientY: number;
}

export interface ScreenPoint {
  x: number;
  y: number;
}

export interface MascotActivityTarget {
  conversationId: string;
  turnId: string;
}

export interface MascotMenuLabels {
  size: string;
  sizeSmall: string;
  sizeMedium: string;
  sizeLarge: string;
  resetPosition: string;
  openSettings: string;
  close: string;
}

/** The mascot window's only way to the host: the global `desktopZibboAPI`. */
export interface MascotBridge {
  getPlatform(): DesktopPlatform;
  getActivity(): Promise<MascotActivity>;
  onActivity(callback: (activity: MascotActivity) => void): Unsubscribe;
  getLayout(): Promise<MascotLayout>;
  onLayout(callback: (layout: MascotLayout) => void): Unsubscribe;
  onPointerSample(callback: (sample: MascotPointerSample) => void): Unsubscribe;
  beginDrag(point: ScreenPoint): void;
  dragTo(point: ScreenPoint): void;
  endDrag(): void;
  setMousePassthrough(ignoresMouse: boolean): void;
  openActivity(target: MascotActivityTarget): Promise<{ success: boolean }>;
  stopActivity(target: MascotActivityTarget): Promise<{ success: boolean; error?: string }>;
  setQuickAskVisible(isVisible: boolean): Promise<{ success: boolean }>;
  focusQuickAsk(): Promise<{ success: boolean }>;
  sendQuickAsk(payload: { text: string }): Promise<{ success: boolean; error?: string }>;
  showContextMenu(labels: MascotMenuLabels): Promise<void>;
}

declare global {
  interface Window {
    /** Present exactly when the page runs in the desktop app. */
    desktopBridge?: DesktopBridge;
    /** Present only in the mascot's window. */
    desktopZibboAPI?: MascotBridge;
  }
}
