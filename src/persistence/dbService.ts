import type {
  CommitteePresetRow,
  CustomModelRow,
  DiscoveredModelRow,
  LegacyClaimAssessment,
  LegacyClaimConfirmation,
  MessageSearchHit,
  PersistMessageCreate,
  PersistMessageDelete,
  PersistMessageUpdate,
  ProfileBootstrapState,
  ProviderRow,
  ReconciledSnapshot,
  SyncLogEntry,
  SyncLogInput,
} from '../../desktop-host/bridges/bridgeTypes';
import type { CommitteePreset } from '../foundation/records/committee';
import type { Conversation } from '../foundation/records/conversation';
import type { Memory } from '../foundation/records/memory';
import type { Message } from '../foundation/records/message';
import type { CustomModel } from '../foundation/records/model';
import type { Project, ProjectFile } from '../foundation/records/project';
import { isDesktopApp } from '../foundation/runtime';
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

export interface MessageSearchResult {
  id: string;
  conversationId: string;
  content: string;
  createdAt: string;
  /** The smaller, the better. */
  relevance: number;
}

/**
 * The pages' only way to the account's local database. Every method is one request to the host and fails with its
 * message, except for the reads that say what they answer instead.
 */
export const dbService = {
  /** False in the web build, which has no local database. */
  get isAvailable(): boolean {
    return isDesktopApp();
  },

  localProfile: {
    getBootstrapState: () => invokeDbChannel<ProfileBootstrapState>('desktop-profile:get-bootstrap-state'),
    acknowledgeReady: () => invokeDbChannel<boolean>('desktop-profile:acknowledge-ready'),
    relaunchApplication: () => invokeDbChannel('desktop-profile:relaunch'),
    /** False when the host refuses to relaunch automatically for the same reason again. */
    relaunchAfterProfileBootstrap: () =>
      invokeDbChannel<boolean>('desktop-profile:relaunch', { reason: 'profile-bootstrap' }),
    relaunchAfterAuthTransition: () =>
      invokeDbChannel<boolean>('desktop-profile:relaunch', { reason: 'auth-transition' }),
    /** Opens the other methods to this page when the profile belongs to the account. */
    authorizeAccount: (expectedAccountId: string | null) =>
      invokeDbChannel<boolean>('db:local-profile:authorize', expectedAccountId),
    inspectLegacyClaim: () => invokeDbChannel<LegacyClaimAssessment>('db:local-profile:inspect-legacy-claim'),
    claimLegacyProfile: (confirmation: LegacyClaimConfirmation) =>
      invokeDbChannel<boolean>('db:local-profile:claim-legacy', confirmation),
    provisionForCurrentAccount: () => invokeDbChannel<boolean>('desktop-profile:provision-current'),
  },

  conversations: {
    list: () => readList('db:conversations:list', rowToConversation),
    listByProject: (projectId: string) => readList('db:conversations:list-by-project', rowToConversation, projectId),
    /** Null also when the read fails. */
    getById: (id: string) => readOne('db:conversations:get', rowToConversation, id),
    create: (conversation: Conversation) =>
      write('db:conversations:create', rowToConversation, conversationToRow(conversation)),
    /** Null when there is no such conversation. */
    update: (id: string, changes: Partial<Conversation>) =>
      writeIfPresent('db:conversations:update', rowToConversation, { id, input: conversationUpdateToRow(changes) }),
    /** The row stays, marked as deleted, so that `restore` can bring it back. */
    delete: (id: string) => invokeDbChannel('db:conversations:delete', id),
    restore: (id: string) => invokeDbChannel('db:conversations:restore', id),
  },

  /** What still has to be pushed to the cloud. */
  syncLog: {
    append: (entry: SyncLogInput) => invokeDbChannel<number>('db:sync-log:append', entry),
    /** Oldest first. */
    getUnsynced: (limit: number) => invokeDbChannel<SyncLogEntry[]>('db:sync-log:unsynced', limit),
    markSynced: (ids: number[]) => invokeDbChannel('db:sync-log:mark-synced', ids),
    pruneSynced: () => invokeDbChannel('db:sync-log:prune'),
  },

  messages: {
    listByConversation: (conversationId: string) => readList('db:messages:list', rowToMessage, conversationId),
    /** Null also when the read fails. */
    getById: (id: string) => readOne('db:messages:get', rowToMessage, id),
    create: (message: Message) => write('db:messages:create', rowToMessage, messageToRow(message)),

    // These three store a change together with its entry in the sync log, or neither. Without an entry the cloud does
    // not learn of the change.
    persistLocalCreate(message: Message, syncLog: SyncLogInput | null = null) {
      const payload: PersistMessageCreate = {
        create: messageToRow(message),
        duplicateUpdate: messageUpdateToRow(message),
        syncLog,
      };
      return write('db:messages:persist-local-create', rowToMessage, payload);
    },
    persistLocalUpdate(id: string, changes: MessageUpdate, syncLog: SyncLogInput | null = null) {
      const payload: PersistMessageUpdate = { id, update: messageUpdateToRow(changes), syncLog };
      return write('db:messages:persist-local-update', rowToMessage, payload);
    },
    persistLocalDelete(id: string, syncLog: SyncLogInput | null = null) {
      const payload: PersistMessageDelete = { id, syncLog };
      return invokeDbChannel('db:messages:persist-local-delete', payload);
    },

    upsertRemote: (message: Message) => write('db:messages:upsert-remote', rowToMessage, messageToRow(message)),
    /** Null when there is no such message. */
    update: (id: string, changes: MessageUpdate) =>
      writeIfPresent('db:messages:update', rowToMessage, { id, input: messageUpdateToRow(changes) }),
    delete: (id: string) => invokeDbChannel('db:messages:delete', id),
    /** Removes what the cloud no longer has, except messages that are still on their way there. */
    reconcileRemoteSnapshot: (conversationId: string, authoritativeMessageIds: Iterable<string>) =>
      invokeDbChannel<ReconciledSnapshot>('db:messages:reconcile-remote-snapshot', {
        conversationId,
        authoritativeMessageIds: [...authoritativeMessageIds],
      }),
    search: (query: string, limit?: number) => readList('db:messages:search', rowToSearchResult, { query, limit }),
  },

  projects: {
    list: () => readList('db:projects:list', rowToProject),
    create: (project: Project) => write('db:projects:create', rowToProject, projectToRow(project)),
    /** Null when there is no such project. */
    update: (id: string, changes: Partial<Project>) =>
      writeIfPresent('db:projects:update', rowToProject, { id, input: projectUpdateToRow(changes) }),
    softDelete: (id: string, deletedAt: string, updatedAt: string) =>
      invokeDbChannel('db:projects:softDelete', { id, deletedAt, updatedAt }),
    delete: (id: string) => invokeDbChannel('db:projects:delete', id),
  },

  projectFiles: {
    list: (projectId: string) => readList('db:project-files:list', rowToProjectFile, projectId),
    create: (file: ProjectFile) => write('db:project-files:create', rowToProjectFile, projectFileToRow(file)),
    delete: (id: string) => invokeDbChannel('db:project-files:delete', id),
  },

  memories: {
    list: () => readList('db:memories:list', rowToMemory),
    listGlobal: () => readList('db:memories:list-global', rowToMemory),
    listByConversation: (conversationId: string) =>
      readList('db:memories:list-by-conversation', rowToMemory, conversationId),
    /** Null also when the read fails. */
    getById: (id: string) => readOne('db:memories:get', rowToMemory, id),
    create: (memory: Memory) => write('db:memories:create', rowToMemory, memoryToRow(memory)),
    /** Null when there is no such memory. */
    update: (id: string, changes: Partial<Memory>) =>
      writeIfPresent('db:memories:update', rowToMemory, { id, input: memoryUpdateToRow(changes) }),
    softDelete: (id: string) => invokeDbChannel('db:memories:softDelete', id),
    delete: (id: string) => invokeDbChannel('db:memories:delete', id),
  },

  /** Any JSON value under a key. */
  settings: {
    /** The default also when the read fails. */
    async get<Value>(key: string, defaultValue: Value): Promise<Value> {
      try {
        return await invokeDbChannel<Value>('db:settings:get', { key, defaultValue });
      } catch {
        return defaultValue;
      }
    },
    set: (key: string, value: unknown) => invokeDbChannel('db:settings:set', { key, value }),
    /** Empty also when the read fails. */
    async getAll(): Promise<Record<string, unknown>> {
      return (await invokeDbChannelOrNull<Record<string, unknown>>('db:settings:get-all')) ?? {};
    },
    setMany: (values: Record<string, unknown>) => invokeDbChannel('db:settings:set-many', values),
  },

  /** Own-key providers. Their keys are stored encrypted and arrive here decrypted. */
  providers: {
    list: () => invokeDbChannel<ProviderRow[]>('db:providers:list'),
    getByProvider: (provider: string) => invokeDbChannel<ProviderRow | null>('db:providers:get', provider),
    upsert: (config: StoredProviderConfig) =>
      invokeDbChannel<ProviderRow>('db:providers:upsert', providerToRow(config)),
    /** Also replaces the provider's custom and discovered models. */
    replaceConfiguration: (config: FullProviderConfig) =>
      invokeDbChannel<ProviderRow>('db:providers:replace', providerConfigurationToRow(config)),
    delete: (provider: string) => invokeDbChannel('db:providers:delete', provider),
    setEnabled: (provider: string, enabled: boolean) =>
      invokeDbChannel('db:providers:set-enabled', { provider, enabled }),
    listCustomModels: (providerConfigId: string) =>
      invokeDbChannel<CustomModelRow[]>('db:custom-models:list', providerConfigId),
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
    listDiscoveredModels: (providerConfigId: string) =>
      invokeDbChannel<DiscoveredModelRow[]>('db:discovered-models:list', providerConfigId),
  },

  pinnedModels: {
    /** In the user's order; empty also when the read fails. */
    async list(): Promise<string[]> {
      return (await invokeDbChannelOrNull<string[]>('db:pinned-models:list')) ?? [];
    },
    set: (modelIds: string[]) => invokeDbChannel('db:pinned-models:set', modelIds),
    pin: (modelId: string) => invokeDbChannel('db:pinned-models:pin', modelId),
    unpin: (modelId: string) => invokeDbChannel('db:pinned-models:unpin', modelId),
  },

  committeePresets: {
    /** Empty also when the read fails. */
    async list(): Promise<CommitteePreset[]> {
      const rows = await invokeDbChannelOrNull<CommitteePresetRow[]>('db:committee-presets:list');
      return (rows ?? []).map(rowToCommitteePreset);
    },
    upsert: (preset: CommitteePreset) => invokeDbChannel('db:committee-presets:upsert', committeePresetToRow(preset)),
    delete: (id: string) => invokeDbChannel('db:committee-presets:delete', id),
  },
};

type RowMapper<Row, Result> = (row: Row) => Result;

async function readList<Row, Result>(channel: string, map: RowMapper<Row, Result>, ...payload: [unknown?]) {
  const rows = await invokeDbChannel<Row[]>(channel, ...payload);
  return rows.map((row) => map(row));
}

async function readOne<Row, Result>(channel: string, map: RowMapper<Row, Result>, id: string) {
  const row = await invokeDbChannelOrNull<Row>(channel, id);
  return row === null ? null : map(row);
}

async function write<Row, Result>(channel: string, map: RowMapper<Row, Result>, payload: unknown) {
  return map(await invokeDbChannel<Row>(channel, payload));
}

async function writeIfPresent<Row, Result>(channel: string, map: RowMapper<Row, Result>, payload: unknown) {
  const row = await invokeDbChannel<Row | null>(channel, payload);
  return row ? map(row) : null;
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
