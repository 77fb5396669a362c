/*
 * Connects the page's database channels to the repositories. A call first passes the check of the
 * lease, then runs inside inProfile, which repairs a damaged search index and turns the outcome
 * into a result object, and finally lets the host flush the log. The authorization channel is
 * registered separately, because it is what opens the others: it compares the account that the
 * page expects with the current session and then asks the profile whether it belongs to that
 * account. The state of the access lives in mainLease, not here.
 */
import type { DatabaseCalls } from '../../common/bridge/channels';
import type { IpcResult, ProfileBootstrapStatus } from '../../common/bridge/payloads';
import { errorMessage } from '../../common/errorMessage';
import type { AnswerMainWindow } from '../hostChannels';
import type { MainWindowLease, MainWindowLeaseGuard } from '../mainWindowLease';
import type { Repositories } from './createRepositories';
import type { ProfileIdentity } from './localProfileRepository';
import { isProfileBindingKey } from './profileBinding';

/**
 * SQLite writes the search index at the end of a nested transaction. If that fails, this error hides the real one,
 * because the rollback fails, too.
 */
const LOST_SAVEPOINT = 'no such savepoint';

/**
 * Registers the channels of the profile database for the main window's page. They stay closed until the page is
 * authorized for the profile's account.
 */
export function registerDatabaseIpc(host: {
  answerMainWindow: AnswerMainWindow;
  repositories: Repositories;
  mainLease: MainWindowLeaseGuard;
  /** Resolves to the account of the current session, as the cloud confirms it. */
  getCurrentDesktopIdentity(): Promise<ProfileIdentity | null | undefined>;
  /** Whether a file that stores only its account may be bound to the current cloud endpoints, too. */
  allowAuthorityBackfill: boolean;
  /** Called after each call, which may have written something. */
  flushLog?(): void;
  /** Returns what a failure means for the whole profile, if anything. */
  explainFailure?(error: unknown): ProfileBootstrapStatus | undefined;
}): void {
  const { answerMainWindow, mainLease, repositories } = host;
  const { conversations, messages, messageOutbox, outbox, projects, projectFiles, memories } = repositories;
  const { settings, providers, committeePresets, syncLog, localProfile } = repositories;

  /** Registers a channel that reads or writes the profile. Only the authorized page can call it. */
  function answer<Channel extends keyof DatabaseCalls>(channel: Channel, run: DatabaseCalls[Channel]): void {
    // The compiler can't match a list of unknown arguments to the union of all channel functions.
    // The signature of answer has already tied run to its channel, so the casts lose no check on
    // the callers.
    const call = run as (...args: unknown[]) => unknown;
    const add = answerMainWindow as (
      channel: string,
      run: (lease: MainWindowLease, ...args: unknown[]) => unknown,
    ) => void;
    add(channel, (lease, ...args) => {
      // Must stay ahead of inProfile and throws outside it, so a rejected call neither reaches the
      // database nor flushes the log.
      mainLease.assertAuthorized(lease.senderId);
      const result = inProfile(() => call(...args));
      // Also runs after a failed operation, because inProfile returns failures instead of throwing
      // them.
      host.flushLog?.();
      return result;
    });
  }

  /** For all access to the profile: any call may be the first to read a damaged page. */
  function inProfile<Data>(operation: () => Data): IpcResult<Data> {
    // The repair sits inside the wrapper, so an error that a second try resolves is neither logged
    // nor reported to the page.
    return wrapDbResult(() => repairingIndex(operation), host.explainFailure);
  }

  /** Rebuilds a damaged search index from the messages, then tries again. */
  function repairingIndex<Data>(run: () => Data): Data {
    try {
      return run();
    } catch (error) {
      const { code, message } = error as { code?: unknown; message?: string };
      // Other errors, such as a violated constraint, go straight to the caller, because a rebuild
      // wouldn't help them.
      if (code !== 'SQLITE_CORRUPT_VTAB' && !message?.startsWith(LOST_SAVEPOINT)) throw error;
      messages.rebuildIndex();
      // Repeats the whole operation, and only once: if it fails again, or if the rebuild fails,
      // that error goes to wrapDbResult. An operation that writes in several steps should
      // therefore be a transaction, or the second try meets what the first one left behind.
      return run();
    }
  }

  // Access is withdrawn first and granted in the last step, so each early exit in between leaves
  // the page closed.
  answerMainWindow('db:local-profile:authorize', async (lease, expectedAccountId) => {
    // Ends the earlier authorization, even if this request fails.
    mainLease.setAuthorized(lease, false);
    // The host itself serves as the options, from which authorizeProfile gets
    // allowAuthorityBackfill.
    const authorize = (identity: ProfileIdentity | null) =>
      inProfile(() => localProfile.authorizeProfile(identity, host));
    // Without an account the profile is still asked, and the page learns the outcome. Access stays
    // closed even if the answer is true, because this path never reaches the second setAuthorized.
    if (expectedAccountId === null) return authorize(null);
    if (typeof expectedAccountId !== 'string' || !expectedAccountId.trim()) {
      throw new Error('Invalid expected Desktop account id');
    }

    // The only point where the handler waits. Meanwhile the lease can be revoked, so it is checked
    // again before the identity is used, and no await may come between that check and the grant
    // below.
    const identity = await host.getCurrentDesktopIdentity();
    mainLease.assertLease(lease);
    if (!identity) throw new Error('A current authenticated Desktop session is required');
    // Only the page's value is trimmed, so ' anna ' matches the account 'anna'.
    if (identity.accountId !== expectedAccountId.trim()) {
      throw new Error('Authenticated Desktop account does not match the expected account');
    }
    const result = authorize(identity);
    // Success alone isn't enough: a profile of another account gives success with data false, and
    // the page must stay closed then.
    mainLease.setAuthorized(lease, result.success && result.data === true);
    return result;
  });

  // The mapped type makes the compiler demand an entry for each channel of DatabaseCalls and check
  // its arguments and result. Many repository methods are handed over bare and later called
  // without their object, so they must not use this. Methods that take separate arguments are
  // wrapped where the page sends a single object.
  const answers: { [Channel in keyof DatabaseCalls]: DatabaseCalls[Channel] } = {
    'db:conversations:list': conversations.list,
    'db:conversations:list-page': conversations.listPage,
    'db:conversations:list-by-project': conversations.listByProject,
    'db:conversations:list-archived': conversations.listArchived,
    'db:conversations:get': conversations.getById,
    'db:conversations:create': stored(conversations.create),
    'db:conversations:update': ({ id, input }) => conversations.update(id, input),
    'db:conversations:persist-local': outbox.persistConversation,
    'db:conversations:persist-local-delete': outbox.deleteConversation,
    'db:conversations:delete': conversations.softDelete,
    'db:conversations:restore': conversations.restore,
    'db:conversations:hard-delete': conversations.hardDelete,

    'db:messages:list': messages.listByConversation,
    'db:messages:list-states': messages.listStates,
    'db:messages:list-page': ({ conversationId, cursor, limit }) => messages.listPage(conversationId, cursor, limit),
    'db:messages:get': messages.getById,
    'db:messages:create': stored(messages.create),
    'db:messages:persist-local-create': messageOutbox.persistCreate,
    'db:messages:persist-local-update': messageOutbox.persistUpdate,
    'db:messages:persist-local-delete': messageOutbox.persistDelete,
    'db:messages:store-file-part': messages.receiveFilePart,
    'db:messages:upsert-remote': stored(messages.upsertRemote),
    'db:messages:update': ({ id, input }) => messages.update(id, input),
    'db:messages:delete': messages.softDelete,
    'db:messages:count': messages.countByConversation,
    'db:messages:has-unsynced': messages.hasUnsynced,
    'db:messages:reconcile-remote-snapshot': ({ conversationId, authoritativeMessageIds }) =>
      messages.reconcileRemoteSnapshot(conversationId, authoritativeMessageIds),
    'db:messages:search': ({ query, limit }) => messages.search(query, limit),
    'db:messages:bulk-create': messages.bulkCreate,

    'db:projects:list': projects.list,
    'db:projects:get': projects.getById,
    'db:projects:create': stored(projects.create),
    'db:projects:update': ({ id, input }) => projects.update(id, input),
    'db:projects:persist-local': outbox.persistProject,
    'db:projects:softDelete': ({ id, deletedAt, updatedAt }) => projects.softDelete(id, deletedAt, updatedAt),
    'db:projects:delete': projects.delete,
    'db:project-files:list': projectFiles.listByProject,
    'db:project-files:create': stored(projectFiles.create),
    'db:project-files:delete': projectFiles.delete,

    'db:memories:list': memories.list,
    'db:memories:list-global': memories.listGlobal,
    'db:memories:list-by-conversation': memories.listByConversation,
    'db:memories:get': memories.getById,
    'db:memories:create': stored(memories.create),
    'db:memories:update': ({ id, input }) => memories.update(id, input),
    'db:memories:softDelete': memories.softDelete,
    'db:memories:delete': memories.delete,

    'db:settings:get': ({ key, defaultValue }) => {
      // Checked before the settings are read. The error is thrown inside inProfile, so the page
      // gets a failed result with this message.
      if (isProfileBindingKey(key)) throw new Error('Local profile owner metadata is main-process managed');
      return settings.get(key, defaultValue);
    },
    'db:settings:set': ({ key, value }) => settings.set(key, value),
    'db:settings:get-all': settings.getAll,
    'db:settings:set-many': settings.setMany,
    'db:settings:delete': settings.delete,

    'db:providers:list': providers.listProviders,
    'db:providers:get': providers.getByProvider,
    'db:providers:upsert': stored(providers.upsertProvider),
    'db:providers:replace': stored(providers.replaceConfiguration),
    'db:providers:delete': providers.deleteProvider,
    'db:providers:set-enabled': ({ provider, enabled }) => providers.setProviderEnabled(provider, enabled),
    'db:custom-models:list': providers.listCustomModels,
    'db:custom-models:add': providers.addCustomModel,
    'db:custom-models:remove': ({ providerConfigId, modelId }) =>
      providers.removeCustomModel(providerConfigId, modelId),
    'db:discovered-models:list': providers.listDiscoveredModels,
    'db:pinned-models:list': providers.listPinnedModelIds,
    'db:pinned-models:set': providers.setPinnedModelIds,
    'db:pinned-models:pin': providers.pinModel,
    'db:pinned-models:unpin': providers.unpinModel,

    'db:committee-presets:list': committeePresets.list,
    'db:committee-presets:upsert': committeePresets.upsert,
    'db:committee-presets:delete': committeePresets.delete,

    'db:call-together': (calls) =>
      outbox.callTogether(
        calls.map(({ channel, args }) => {
          // Looks the function up in the table instead of calling the registered channel, so the
          // lease is checked and the log flushed once for the whole group. The table is complete
          // by the time this runs, although it refers to itself here.
          const call = answers[channel] as (...args: unknown[]) => unknown;
          // Each call gets its own inProfile, so its failure reaches callTogether as a result with
          // success false and not as an exception. callTogether gets functions, which lets it
          // decide when they run.
          return () => inProfile(() => call(...args));
        }),
      ),
    'db:store-pulled': outbox.storePulled,
    'db:sync-log:append': syncLog.append,
    'db:sync-log:unsynced': syncLog.getUnsynced,
    'db:sync-log:unsynced-row-ids': syncLog.getUnsyncedRowIds,
    'db:sync-log:unsynced-prefix': syncLog.getUnsyncedByTablePrefix,
    'db:sync-log:has-unsynced-prefix': syncLog.hasUnsyncedByTablePrefix,
    'db:sync-log:compact': syncLog.compact,
    'db:sync-log:mark-sent': syncLog.markSent,
    'db:sync-log:unsynced-of-rows': syncLog.getUnsyncedOfRows,
    'db:sync-log:mark-synced': syncLog.markSynced,
    'db:sync-log:prune': syncLog.pruneSynced,
  };
  // Object.keys returns plain strings, hence the cast. Registering from the table means that a new
  // entry needs no further step.
  for (const channel of Object.keys(answers) as (keyof DatabaseCalls)[]) answer(channel, answers[channel]);

  console.log('[db:ipc] All database IPC handlers registered.');
}

/** Makes a channel return the row that it has stored, because the page relies on getting one. */
function stored<Input, Row>(write: (input: Input) => Row | null): (input: Input) => Row {
  // Turns a null from the repository into an error, which inProfile then reports as a failure.
  // Without it, the page would get a success with no row.
  return (input) => {
    const row = write(input);
    if (row === null) throw new Error('The row that was just stored cannot be read');
    return row;
  };
}

/**
 * Works only for synchronous operations: a promise would be returned as the data, and its later
 * rejection would not be caught here.
 */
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
    // The spread adds errorCode only if there is one, so for an ordinary failure the key is absent
    // rather than undefined.
    return { success: false, error: message, ...(errorCode && { errorCode }) };
  }
}
