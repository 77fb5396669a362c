/*
 * Wires up the data access for one open database connection. Most repositories need nothing but
 * the connection, while the two outboxes are built on top of other repositories, and the one for
 * providers also gets the string encryption. Callers receive everything as a single object.
 */
import type { Database } from 'better-sqlite3';
import type { StringEncryption } from '../platform/platform';
import { createCommitteePresetsRepository } from './committeePresetsRepository';
import { createConversationsRepository } from './conversationsRepository';
import { createLocalProfileRepository } from './localProfileRepository';
import { createMemoriesRepository } from './memoriesRepository';
import { createMessageOutbox } from './messageOutbox';
import { createMessagesRepository } from './messagesRepository';
import { createOutbox } from './outbox';
import { createProjectFilesRepository } from './projectFilesRepository';
import { createProjectsRepository } from './projectsRepository';
import { createProvidersRepository } from './providersRepository';
import { createSettingsRepository } from './settingsRepository';
import { createSyncLogRepository } from './syncLogRepository';

/**
 * Derived from the returned object, so a repository added there becomes part of the type by
 * itself.
 */
export type Repositories = ReturnType<typeof createRepositories>;

/**
 * Creates everything that reads and writes the open profile database. Call this only once, because each repository
 * prepares its statements.
 */
export function createRepositories(db: Database, encryption: StringEncryption) {
  // These four are created before the returned object because the outboxes take them as arguments.
  // Passing the same instances on avoids preparing their statements a second time.
  const messages = createMessagesRepository(db);
  const syncLog = createSyncLogRepository(db);
  const conversations = createConversationsRepository(db);
  const projects = createProjectsRepository(db);
  return {
    messages,
    syncLog,
    conversations,
    projects,
    messageOutbox: createMessageOutbox(db, messages, syncLog),
    outbox: createOutbox(db, { conversations, messages, projects, syncLog }),
    projectFiles: createProjectFilesRepository(db),
    memories: createMemoriesRepository(db),
    settings: createSettingsRepository(db),
    providers: createProvidersRepository(db, encryption),
    committeePresets: createCommitteePresetsRepository(db),
    localProfile: createLocalProfileRepository(db),
  };
}
