import type { Database } from 'better-sqlite3';
import type { PersistConversation, PersistDeletion, PersistProject } from '../../common/bridge/bridgeTypes';
import type { ConversationsRepository } from './conversationsRepository';
import type { ProjectsRepository } from './projectsRepository';
import type { SyncLogRepository } from './syncLogRepository';

/** Transactional outbox for conversations and projects, like `messageOutbox` for messages. */
export function createOutbox(db: Database, { conversations, projects, syncLog }: OutboxRepositories) {
  return {
    persistConversation: db.transaction(({ conversation, syncLog: entry }: PersistConversation): void => {
      conversations.save(conversation);
      if (entry) syncLog.append(entry);
    }),

    deleteConversation: db.transaction(({ id, syncLog: entry }: PersistDeletion): void => {
      conversations.softDelete(id);
      if (entry) syncLog.append(entry);
    }),

    /** Also deletes a project: its `deleted_at` is then set. */
    persistProject: db.transaction(({ project, syncLog: entry }: PersistProject): void => {
      projects.create(project);
      if (entry) syncLog.append(entry);
    }),
  };
}

interface OutboxRepositories {
  conversations: ConversationsRepository;
  projects: ProjectsRepository;
  syncLog: SyncLogRepository;
}
