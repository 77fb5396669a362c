import type { Database } from 'better-sqlite3';
import type {
  MessageRow,
  PersistDeletion,
  PersistMessageCreate,
  PersistMessageUpdate,
} from '../../common/bridge/bridgeTypes';
import type { MessagesRepository } from './messagesRepository';
import { pickChanges } from './rowChanges';
import type { SyncLogRepository } from './syncLogRepository';

/** Transactional outbox: stores a message change and its sync-log entry for the cloud in one transaction. */
export function createMessageOutbox(db: Database, messages: MessagesRepository, syncLog: SyncLogRepository) {
  return {
    persistCreate: db.transaction(({ create, duplicateUpdate, syncLog: entry }: PersistMessageCreate): MessageRow => {
      const isStored = messages.getById(create.id) !== null;
      const message = isStored
        ? messages.update(create.id, pickChanges(create, duplicateUpdate))
        : messages.create(create);
      if (!message || message.deleted_at) {
        throw new Error(`[message-outbox] Cannot persist missing or deleted message: ${create.id}`);
      }
      if (entry) syncLog.append(entry);
      return message;
    }),

    persistUpdate: db.transaction(({ id, update, syncLog: entry }: PersistMessageUpdate): MessageRow => {
      const message = messages.update(id, update);
      if (!message || message.deleted_at) {
        throw new Error(`[message-outbox] Cannot update missing or deleted message: ${id}`);
      }
      if (entry) syncLog.append(entry);
      return message;
    }),

    persistDelete: db.transaction(({ id, syncLog: entry }: PersistDeletion): void => {
      messages.softDelete(id);
      if (entry) syncLog.appendDeletion(entry);
    }),
  };
}
