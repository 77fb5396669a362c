import type { DatabaseCalls } from '../../common/bridge/channels';
import type { IpcResult, ProfileBootstrapStatus } from '../../common/bridge/payloads';
import { errorMessage } from '../../common/errorMessage';
import type { AnswerMainWindow } from '../hostChannels';
import type { MainWindowLease, MainWindowLeaseGuard } from '../mainWindowLease';
import type { Repositories } from './createRepositories';
import type { ProfileIdentity } from './localProfileRepository';
import { isProfileBindingKey } from './profileBinding';

/** Opens the profile database to the main window's page, once that page has shown whose it is. */
export function registerDatabaseIpc(host: {
  answerMainWindow: AnswerMainWindow;
  repositories: Repositories;
  mainLease: MainWindowLeaseGuard;
  /** Asks the cloud who the current session belongs to. */
  getCurrentDesktopIdentity(): Promise<ProfileIdentity | null | undefined>;
  /** Whether an account may complete a file that only names it, not its endpoints. */
  allowAuthorityBackfill: boolean;
  /** What a failure says about the whole profile, if anything. */
  explainFailure?(error: unknown): ProfileBootstrapStatus | undefined;
}): void {
  const { answerMainWindow, mainLease, repositories } = host;
  const { conversations, messages, messageOutbox, outbox, projects, projectFiles, memories } = repositories;
  const { settings, providers, committeePresets, syncLog, localProfile } = repositories;

  /** For everything that reads or writes the profile: only the page that has been authorized gets through. */
  function answer<Channel extends keyof DatabaseCalls>(channel: Channel, run: DatabaseCalls[Channel]): void {
    const call = run as (...args: unknown[]) => unknown;
    const add = answerMainWindow as (
      channel: string,
      run: (lease: MainWindowLease, ...args: unknown[]) => unknown,
    ) => void;
    add(channel, (lease, ...args) => {
      mainLease.assertAuthorized(lease.senderId);
      return wrapDbResult(() => repairingIndex(() => call(...args)), host.explainFailure);
    });
  }

  /** A damaged index costs nobody a message: it is made anew from them. */
  function repairingIndex(run: () => unknown): unknown {
    try {
      return run();
    } catch (error) {
      if ((error as { code?: unknown }).code !== 'SQLITE_CORRUPT_VTAB') throw error;
      messages.rebuildIndex();
      return run();
    }
  }

  answerMainWindow('db:local-profile:authorize', async (lease, expectedAccountId) => {
    // Whatever comes of this request, the grant before it has ended.
    mainLease.setAuthorized(lease, false);
    const authorize = (identity: ProfileIdentity | null) =>
      wrapDbResult(() => localProfile.authorizeProfile(identity, host));
    if (expectedAccountId === null) return authorize(null);
    if (typeof expectedAccountId !== 'string' || !expectedAccountId.trim()) {
      throw new Error('Invalid expected Desktop account id');
    }

    const identity = await host.getCurrentDesktopIdentity();
    mainLease.assertLease(lease);
    if (!identity) throw new Error('A current authenticated Desktop session is required');
    if (identity.accountId !== expectedAccountId.trim()) {
      throw new Error('Authenticated Desktop account does not match the expected account');
    }
    const result = authorize(identity);
    mainLease.setAuthorized(lease, result.success && result.data === true);
    return result;
  });

  answer('db:conversations:list', conversations.list);
  answer('db:conversations:list-page', conversations.listPage);
  answer('db:conversations:list-by-project', conversations.listByProject);
  answer('db:conversations:list-archived', conversations.listArchived);
  answer('db:conversations:get', conversations.getById);
  answer('db:conversations:create', stored(conversations.create));
  answer('db:conversations:update', ({ id, input }) => conversations.update(id, input));
  answer('db:conversations:persist-local', outbox.persistConversation);
  answer('db:conversations:persist-local-delete', outbox.deleteConversation);
  answer('db:conversations:delete', conversations.softDelete);
  answer('db:conversations:restore', conversations.restore);
  answer('db:conversations:hard-delete', conversations.hardDelete);

  answer('db:messages:list', messages.listByConversation);
  answer('db:messages:list-states', messages.listStates);
  answer('db:messages:list-page', ({ conversationId, cursor, limit }) =>
    messages.listPage(conversationId, cursor, limit),
  );
  answer('db:messages:get', messages.getById);
  answer('db:messages:create', stored(messages.create));
  answer('db:messages:persist-local-create', messageOutbox.persistCreate);
  answer('db:messages:persist-local-update', messageOutbox.persistUpdate);
  answer('db:messages:persist-local-delete', messageOutbox.persistDelete);
  answer('db:messages:read-file-part', messages.readFilePart);
  answer('db:messages:store-file-part', messages.receiveFilePart);
  answer('db:messages:upsert-remote', stored(messages.upsertRemote));
  answer('db:messages:update', ({ id, input }) => messages.update(id, input));
  answer('db:messages:delete', messages.softDelete);
  answer('db:messages:count', messages.countByConversation);
  answer('db:messages:has-unsynced', messages.hasUnsynced);
  answer('db:messages:reconcile-remote-snapshot', ({ conversationId, authoritativeMessageIds }) =>
    messages.reconcileRemoteSnapshot(conversationId, authoritativeMessageIds),
  );
  answer('db:messages:search', ({ query, limit }) => messages.search(query, limit));
  answer('db:messages:bulk-create', messages.bulkCreate);

  answer('db:projects:list', projects.list);
  answer('db:projects:get', projects.getById);
  answer('db:projects:create', stored(projects.create));
  answer('db:projects:update', ({ id, input }) => projects.update(id, input));
  answer('db:projects:persist-local', outbox.persistProject);
  answer('db:projects:softDelete', ({ id, deletedAt, updatedAt }) => projects.softDelete(id, deletedAt, updatedAt));
  answer('db:projects:delete', projects.delete);
  answer('db:project-files:list', projectFiles.listByProject);
  answer('db:project-files:create', stored(projectFiles.create));
  answer('db:project-files:delete', projectFiles.delete);

  answer('db:memories:list', memories.list);
  answer('db:memories:list-global', memories.listGlobal);
  answer('db:memories:list-by-conversation', memories.listByConversation);
  answer('db:memories:get', memories.getById);
  answer('db:memories:create', stored(memories.create));
  answer('db:memories:update', ({ id, input }) => memories.update(id, input));
  answer('db:memories:softDelete', memories.softDelete);
  answer('db:memories:delete', memories.delete);

  answer('db:settings:get', ({ key, defaultValue }) => {
    if (isProfileBindingKey(key)) throw new Error('Local profile owner metadata is main-process managed');
    return settings.get(key, defaultValue);
  });
  answer('db:settings:set', ({ key, value }) => settings.set(key, value));
  answer('db:settings:get-all', settings.getAll);
  answer('db:settings:set-many', settings.setMany);
  answer('db:settings:delete', settings.delete);

  answer('db:providers:list', providers.listProviders);
  answer('db:providers:get', providers.getByProvider);
  answer('db:providers:upsert', stored(providers.upsertProvider));
  answer('db:providers:replace', stored(providers.replaceConfiguration));
  answer('db:providers:delete', providers.deleteProvider);
  answer('db:providers:set-enabled', ({ provider, enabled }) => providers.setProviderEnabled(provider, enabled));
  answer('db:custom-models:list', providers.listCustomModels);
  answer('db:custom-models:add', providers.addCustomModel);
  answer('db:custom-models:remove', ({ providerConfigId, modelId }) =>
    providers.removeCustomModel(providerConfigId, modelId),
  );
  answer('db:discovered-models:list', providers.listDiscoveredModels);
  answer('db:pinned-models:list', providers.listPinnedModelIds);
  answer('db:pinned-models:set', providers.setPinnedModelIds);
  answer('db:pinned-models:pin', providers.pinModel);
  answer('db:pinned-models:unpin', providers.unpinModel);

  answer('db:committee-presets:list', committeePresets.list);
  answer('db:committee-presets:upsert', committeePresets.upsert);
  answer('db:committee-presets:delete', committeePresets.delete);

  answer('db:sync-log:append', syncLog.append);
  answer('db:sync-log:unsynced', syncLog.getUnsynced);
  answer('db:sync-log:unsynced-row-ids', syncLog.getUnsyncedRowIds);
  answer('db:sync-log:unsynced-prefix', syncLog.getUnsyncedByTablePrefix);
  answer('db:sync-log:has-unsynced-prefix', syncLog.hasUnsyncedByTablePrefix);
  answer('db:sync-log:mark-synced', syncLog.markSynced);
  answer('db:sync-log:prune', syncLog.pruneSynced);

  console.log('[db:ipc] All database IPC handlers registered.');
}

/** The page relies on getting back what it has just stored. */
function stored<Input, Row>(write: (input: Input) => Row | null): (input: Input) => Row {
  return (input) => {
    const row = write(input);
    if (row === null) throw new Error('The row that was just stored cannot be read');
    return row;
  };
}

export function wrapDbResult<Data>(
  operation: () => Data,
  explainFailure?: (error: unknown) => ProfileBootstrapStatus | undefined,
): IpcResult<Data> {
  try {
    return { success: true, data: operation() };
  } catch (error) {
    const message = errorMessage(error);
    console.error('[db:ipc]', message);
    const errorCode = explainFailure?.(error);
    return { success: false, error: message, ...(errorCode && { errorCode }) };
  }
}
