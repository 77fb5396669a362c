import type {
  FilePart,
  LegacyClaimConfirmation,
  MessageChanges,
  MessageSearchHit,
  SyncLogInput,
} from '../../common/bridge/bridgeTypes';
import { isDesktopApp } from '../foundation/device/runtime';
import type { CommitteePreset } from '../foundation/records/committeePreset';
import type { Conversation } from '../foundation/records/conversation';
import type { Memory } from '../foundation/records/memory';
import type { Message } from '../foundation/records/message';
import type { CustomModel } from '../foundation/records/model';
import type { Project, ProjectFile } from '../foundation/records/project';
import { invokeDbChannel, invokeDbChannelOrNull } from './dbChannel';
import { toFlag } from './rows/columns';
import { committeePresetToRow, rowToCommitteePreset } from './rows/committeePresetRow';
import { conversationToRow, conversationUpdateToRow, rowToConversation } from './rows/conversationRow';
import { memoryToRow, memoryUpdateToRow, rowToMemory } from './rows/memoryRow';
import { type MessageUpdate, messageToRow, messageUpdateToRow, rowToMessage } from './rows/messageRow';
import { projectFileToRow, projectToRow, projectUpdateToRow, rowToProject, rowToProjectFile } from './rows/projectRow';
import {
  type FullProviderConfig,
  providerConfigurationToRow,
  providerToRow,
  type StoredProviderConfig,
} from './rows/providerRow';

interface MessageSearchResult {
  id: string;
  conversationId: string;
  content: string;
  createdAt: string;
  /** Lower is better. */
  relevance: number;
}

export interface PulledRecords {
  /** Each with its entry in the sync log, if the cloud lacks something of it. */
  conversations: { conversation: Conversation; syncLog: SyncLogInput | null }[];
  /** With `keepsLocalFiles`, files that exist only on this device are kept in addition to those of the message. */
  messages: { message: Message; keepsLocalFiles: boolean }[];
}

/** The columns that are updated if a message is already stored. */
const CHANGEABLE_COLUMNS: (keyof MessageChanges)[] = [
  'content',
  'model_id',
  'status',
  'content_blocks',
  'meta',
  'pasted_blocks',
  'attachments',
];

/**
 * The pages' only access to the account's local database. Every method sends one request to the host, and rejects with
 * the host's message unless its comment says otherwise.
 */
export const dbService = {
  /** False in the web build, which has no local database. */
  get isAvailable(): boolean {
    return isDesktopApp();
  },

  localProfile: {
    getBootstrapState: () => invokeDbChannel('desktop-profile:get-bootstrap-state'),
    acknowledgeReady: () => invokeDbChannel('desktop-profile:acknowledge-ready'),
    async relaunchApplication(): Promise<void> {
      await invokeDbChannel('desktop-profile:relaunch');
    },
    /** Resolves to false if the host refuses to restart again for the same reason. */
    relaunchAfterProfileBootstrap: () => invokeDbChannel('desktop-profile:relaunch', { reason: 'profile-bootstrap' }),
    relaunchAfterAuthTransition: () => invokeDbChannel('desktop-profile:relaunch', { reason: 'auth-transition' }),
    /** Allows the other methods on this page if the profile belongs to the account. */
    authorizeAccount: (expectedAccountId: string | null) =>
      invokeDbChannel('db:local-profile:authorize', expectedAccountId),
    inspectLegacyClaim: () => invokeDbChannel('db:local-profile:inspect-legacy-claim'),
    claimLegacyProfile: (confirmation: LegacyClaimConfirmation) =>
      invokeDbChannel('db:local-profile:claim-legacy', confirmation),
    /**
     * Moves the damaged profile out of the way. The next start creates an empty one, which is filled from the cloud.
     */
    setAsideDamagedProfile: () => invokeDbChannel('desktop-profile:set-aside-damaged'),
    provisionForCurrentAccount: () => invokeDbChannel('desktop-profile:provision-current'),
  },

  conversations: {
    list: () => mapRows(invokeDbChannel('db:conversations:list'), rowToConversation),
    /** Pinned conversations come first, then the newest. `last` is the last conversation of the previous page. */
    listPage: (last: Conversation | null, limit: number) => {
      const after = last && { pinned: toFlag(last.pinned), updated_at: last.updatedAt, id: last.id };
      return mapRows(invokeDbChannel('db:conversations:list-page', { after, limit }), rowToConversation);
    },
    listByProject: (projectId: string) =>
      mapRows(invokeDbChannel('db:conversations:list-by-project', projectId), rowToConversation),
    /** Also resolves to null if the read fails. */
    getById: (id: string) => mapRowOrNull(invokeDbChannelOrNull('db:conversations:get', id), rowToConversation),
    create: (conversation: Conversation) =>
      mapRow(invokeDbChannel('db:conversations:create', conversationToRow(conversation)), rowToConversation),
    /** Resolves to null if the conversation doesn't exist. */
    update: (id: string, changes: Partial<Conversation>) =>
      mapRowOrNull(
        invokeDbChannel('db:conversations:update', { id, input: conversationUpdateToRow(changes) }),
        rowToConversation,
      ),
    /** Stores a new or changed conversation together with its entry in the sync log. */
    persistLocal: (conversation: Conversation, syncLog: SyncLogInput | null = null) =>
      invokeDbChannel('db:conversations:persist-local', { conversation: conversationToRow(conversation), syncLog }),
    persistLocalDelete: (id: string, syncLog: SyncLogInput | null = null) =>
      invokeDbChannel('db:conversations:persist-local-delete', { id, syncLog }),
    /** Only marks the row as deleted, so that `restore` can undo it. */
    delete: (id: string) => invokeDbChannel('db:conversations:delete', id),
    restore: (id: string) => invokeDbChannel('db:conversations:restore', id),
  },

  /** Stores records from the cloud in one transaction. */
  storePulled({ conversations, messages }: PulledRecords) {
    return invokeDbChannel('db:store-pulled', {
      conversations: conversations.map(({ conversation, syncLog }) => ({
        conversation: conversationToRow(conversation),
        syncLog,
      })),
      messages: messages.map(({ message, keepsLocalFiles }) => ({
        ...messageToRow(message),
        keeps_local_files: keepsLocalFiles,
      })),
    });
  },

  /** Changes that still have to be sent to the cloud. */
  syncLog: {
    append: (...entries: SyncLogInput[]) => invokeDbChannel('db:sync-log:append', ...entries),
    /** Oldest first. */
    getUnsynced: (limit: number, exceptPrefix?: string, onlyDeletions = false) =>
      invokeDbChannel('db:sync-log:unsynced', limit, exceptPrefix, onlyDeletions),
    /** The rows with changes that the cloud hasn't confirmed yet. */
    getUnsyncedRowIds: () => invokeDbChannel('db:sync-log:unsynced-row-ids'),
    /** Drops earlier states of rows that have changed several times. */
    compact: () => invokeDbChannel('db:sync-log:compact'),
    /** Returns those entries that haven't been deleted since. `sentAt` is null if the cloud has refused them. */
    markSent: (ids: number[], sentAt: string | null) => invokeDbChannel('db:sync-log:mark-sent', ids, sentAt),
    /** Oldest first. */
    getUnsyncedOfRows: (rowIds: string[]) => invokeDbChannel('db:sync-log:unsynced-of-rows', rowIds),
    markSynced: (ids: number[]) => invokeDbChannel('db:sync-log:mark-synced', ids),
    pruneSynced: () => invokeDbChannel('db:sync-log:prune'),
  },

  messages: {
    listByConversation: (conversationId: string) =>
      mapRows(invokeDbChannel('db:messages:list', conversationId), rowToMessage),
    /** Also resolves to null if the read fails. */
    getById: (id: string) => mapRowOrNull(invokeDbChannelOrNull('db:messages:get', id), rowToMessage),
    create: (message: Message) => mapRow(invokeDbChannel('db:messages:create', messageToRow(message)), rowToMessage),

    // These three store a change together with its entry in the sync log, or neither. Without an entry, the change is
    // never sent to the cloud.
    persistLocalCreate(message: Message, syncLog: SyncLogInput | null = null) {
      const payload = { create: messageToRow(message), duplicateUpdate: CHANGEABLE_COLUMNS, syncLog };
      return mapRow(invokeDbChannel('db:messages:persist-local-create', payload), rowToMessage);
    },
    persistLocalUpdate(id: string, changes: MessageUpdate, syncLog: SyncLogInput | null = null) {
      const payload = { id, update: messageUpdateToRow(changes), syncLog };
      return mapRow(invokeDbChannel('db:messages:persist-local-update', payload), rowToMessage);
    },
    persistLocalDelete(id: string, syncLog: SyncLogInput | null = null) {
      return invokeDbChannel('db:messages:persist-local-delete', { id, syncLog });
    },

    /** Stores the content of a file whose message was stored without it: one part of its `data:` URL at a time. */
    storeFilePart: (part: FilePart) => invokeDbChannel('db:messages:store-file-part', part),

    /** With `keepsLocalFiles`, files that exist only on this device are kept in addition to those of the message. */
    upsertRemote: (message: Message, keepsLocalFiles = false) =>
      mapRow(
        invokeDbChannel('db:messages:upsert-remote', { ...messageToRow(message), keeps_local_files: keepsLocalFiles }),
        rowToMessage,
      ),
    /** Resolves to null if the message doesn't exist. */
    update: (id: string, changes: MessageUpdate) =>
      mapRowOrNull(invokeDbChannel('db:messages:update', { id, input: messageUpdateToRow(changes) }), rowToMessage),
    delete: (id: string) => invokeDbChannel('db:messages:delete', id),
    /** Lists the messages without their content. */
    listStates: (conversationId: string) => invokeDbChannel('db:messages:list-states', conversationId),
    count: (conversationId: string) => invokeDbChannel('db:messages:count', conversationId),
    hasUnsynced: (conversationId: string) => invokeDbChannel('db:messages:has-unsynced', conversationId),
    /** Deletes messages that the cloud no longer has, except those that are still waiting to be sent there. */
    reconcileRemoteSnapshot: (conversationId: string, authoritativeMessageIds: Iterable<string>) =>
      invokeDbChannel('db:messages:reconcile-remote-snapshot', {
        conversationId,
        authoritativeMessageIds: [...authoritativeMessageIds],
      }),
    search: (query: string, limit?: number) =>
      mapRows(invokeDbChannel('db:messages:search', { query, limit }), rowToSearchResult),
  },

  projects: {
    list: () => mapRows(invokeDbChannel('db:projects:list'), rowToProject),
    create: (project: Project) => mapRow(invokeDbChannel('db:projects:create', projectToRow(project)), rowToProject),
    /** Resolves to null if the project doesn't exist. */
    update: (id: string, changes: Partial<Project>) =>
      mapRowOrNull(invokeDbChannel('db:projects:update', { id, input: projectUpdateToRow(changes) }), rowToProject),
    /** Stores a new, changed or deleted project together with its entry in the sync log. */
    persistLocal: (project: Project, syncLog: SyncLogInput | null = null) =>
      invokeDbChannel('db:projects:persist-local', { project: projectToRow(project), syncLog }),
    softDelete: (id: string, deletedAt: string, updatedAt: string) =>
      invokeDbChannel('db:projects:softDelete', { id, deletedAt, updatedAt }),
    delete: (id: string) => invokeDbChannel('db:projects:delete', id),
  },

  projectFiles: {
    list: (projectId: string) => mapRows(invokeDbChannel('db:project-files:list', projectId), rowToProjectFile),
    create: (file: ProjectFile) =>
      mapRow(invokeDbChannel('db:project-files:create', projectFileToRow(file)), rowToProjectFile),
    delete: (id: string) => invokeDbChannel('db:project-files:delete', id),
  },

  memories: {
    list: () => mapRows(invokeDbChannel('db:memories:list'), rowToMemory),
    listGlobal: () => mapRows(invokeDbChannel('db:memories:list-global'), rowToMemory),
    listByConversation: (conversationId: string) =>
      mapRows(invokeDbChannel('db:memories:list-by-conversation', conversationId), rowToMemory),
    /** Also resolves to null if the read fails. */
    getById: (id: string) => mapRowOrNull(invokeDbChannelOrNull('db:memories:get', id), rowToMemory),
    create: (memory: Memory) => mapRow(invokeDbChannel('db:memories:create', memoryToRow(memory)), rowToMemory),
    /** Resolves to null if the memory doesn't exist. */
    update: (id: string, changes: Partial<Memory>) =>
      mapRowOrNull(invokeDbChannel('db:memories:update', { id, input: memoryUpdateToRow(changes) }), rowToMemory),
    softDelete: (id: string) => invokeDbChannel('db:memories:softDelete', id),
    delete: (id: string) => invokeDbChannel('db:memories:delete', id),
  },

  /** Any JSON values, by key. */
  settings: {
    /** Also resolves to the default if the read fails. */
    async get<Value>(key: string, defaultValue: Value): Promise<Value> {
      try {
        return (await invokeDbChannel('db:settings:get', { key, defaultValue })) as Value;
      } catch {
        return defaultValue;
      }
    },
    set: (key: string, value: unknown) => invokeDbChannel('db:settings:set', { key, value }),
    /** Also empty if the read fails. */
    async getAll(): Promise<Record<string, unknown>> {
      return (await invokeDbChannelOrNull('db:settings:get-all')) ?? {};
    },
    setMany: (values: Record<string, unknown>) => invokeDbChannel('db:settings:set-many', values),
    delete: (key: string) => invokeDbChannel('db:settings:delete', key),
  },

  /** Providers with the user's own API keys. The keys are encrypted on disk, and decrypted when they arrive here. */
  providers: {
    list: () => invokeDbChannel('db:providers:list'),
    getByProvider: (provider: string) => invokeDbChannel('db:providers:get', provider),
    upsert: (config: StoredProviderConfig) => invokeDbChannel('db:providers:upsert', providerToRow(config)),
    /** Also replaces the provider's custom and discovered models. */
    replaceConfiguration: (config: FullProviderConfig) =>
      invokeDbChannel('db:providers:replace', providerConfigurationToRow(config)),
    delete: (provider: string) => invokeDbChannel('db:providers:delete', provider),
    setEnabled: (provider: string, enabled: boolean) =>
      invokeDbChannel('db:providers:set-enabled', { provider, enabled }),
    listCustomModels: (providerConfigId: string) => invokeDbChannel('db:custom-models:list', providerConfigId),
    addCustomModel: (model: CustomModel & { id: string; providerConfigId: string }) =>
      invokeDbChannel('db:custom-models:add', {
        id: model.id,
        provider_config_id: model.providerConfigId,
        model_id: model.modelId,
        display_name: model.displayName,
        supports_thinking: toFlag(model.supportsThinking),
      }),
    removeCustomModel: (providerConfigId: string, modelId: string) =>
      invokeDbChannel('db:custom-models:remove', { providerConfigId, modelId }),
    listDiscoveredModels: (providerConfigId: string) => invokeDbChannel('db:discovered-models:list', providerConfigId),
  },

  pinnedModels: {
    /** In the user's order. Also empty if the read fails. */
    async list(): Promise<string[]> {
      return (await invokeDbChannelOrNull('db:pinned-models:list')) ?? [];
    },
    set: (modelIds: string[]) => invokeDbChannel('db:pinned-models:set', modelIds),
    pin: (modelId: string) => invokeDbChannel('db:pinned-models:pin', modelId),
    unpin: (modelId: string) => invokeDbChannel('db:pinned-models:unpin', modelId),
  },

  committeePresets: {
    /** Also empty if the read fails. */
    async list(): Promise<CommitteePreset[]> {
      const rows = await invokeDbChannelOrNull('db:committee-presets:list');
      return (rows ?? []).map(rowToCommitteePreset);
    },
    upsert: (preset: CommitteePreset) => invokeDbChannel('db:committee-presets:upsert', committeePresetToRow(preset)),
    delete: (id: string) => invokeDbChannel('db:committee-presets:delete', id),
  },
};

async function mapRows<Row, Result>(rows: Promise<Row[]>, map: (row: Row) => Result): Promise<Result[]> {
  return (await rows).map((row) => map(row));
}

async function mapRow<Row, Result>(row: Promise<Row>, map: (row: Row) => Result): Promise<Result> {
  return map(await row);
}

async function mapRowOrNull<Row, Result>(row: Promise<Row | null>, map: (row: Row) => Result): Promise<Result | null> {
  const found = await row;
  return found ? map(found) : null;
}

function rowToSearchResult(row: MessageSearchHit): MessageSearchResult {
  return {
    id: row.id,
    conversationId: row.conversation_id,
    content: row.content,
    createdAt: row.created_at,
    relevance: row.relevance,
  };
}
