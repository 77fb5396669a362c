import type { Database } from 'better-sqlite3';
import type {
  IpcResult,
  PersistConversation,
  PersistDeletion,
  PersistProject,
  PulledRecords,
} from '../../common/bridge/bridgeTypes';
import type { ConversationsRepository } from './conversationsRepository';
import type { MessagesRepository } from './messagesRepository';
import type { ProjectsRepository } from './projectsRepository';
import type { SyncLogRepository } from './syncLogRepository';

/** Transactional outbox for conversations and projects, like `messageOutbox` for messages. */
export function createOutbox(db: Database, { conversations, messages, projects, syncLog }: OutboxRepositories) {
  const persistConversation = db.transaction(({ conversation, syncLog: entry }: PersistConversation): void => {
    conversations.save(conversation);
    if (entry) syncLog.append(entry);
  });

  return {
    /** Makes all calls in one transaction. Each returns its own failure, which undoes only that call. */
    callTogether: db.transaction((calls: readonly (() => IpcResult<unknown>)[]): IpcResult<unknown>[] =>
      calls.map((call) => {
        const result = call();
        // On a full disk, SQLite may undo the whole transaction.
        if (!db.inTransaction) throw new Error(result.success ? 'The transaction has ended' : result.error);
        return result;
      }),
    ),

    persistConversation,

    /** One transaction for many records, because each transaction writes all pages that it touches to the disk. */
    storePulled: db.transaction((records: PulledRecords): void => {
      for (const conversation of records.conversations) persistConversation(conversation);
      for (const message of records.messages) messages.upsertRemote(message);
    }),

    deleteConversation: db.transaction(({ id, syncLog: entry }: PersistDeletion): void => {
      conversations.softDelete(id);
      if (entry) syncLog.appendDeletion(entry);
    }),

    /** Also deletes a project: its `deleted_at` is then set. */
    persistProject: db.transaction(({ project, syncLog: entry }: PersistProject): void => {
      projects.create(project);
      if (entry) syncLog[project.deleted_at ? 'appendDeletion' : 'append'](entry);
    }),
  };
}

interface OutboxRepositories {
  conversations: ConversationsRepository;
  messages: MessagesRepository;
  projects: ProjectsRepository;
  syncLog: SyncLogRepository;
}
