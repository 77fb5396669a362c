import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { createRepositories } from '../desktop-host/database/createRepositories';
import { DatabaseService } from '../desktop-host/database/databaseService';
import type { StringEncryption } from '../desktop-host/platform/platform';

/** Opens the database of the only account of a data folder, while the app doesn't run. */
export function openProfile(userDataFolder: string) {
  const profiles = join(userDataFolder, 'profiles/v1');
  const service = new DatabaseService(join(process.cwd(), 'desktop-host/database'));
  service.initialize(join(profiles, readdirSync(profiles)[0] ?? '', 'quorvanel.db'));
  const repositories = createRepositories(service.getDb(), { isAvailable: false, backend: null } as StringEncryption);

  return {
    /** Adds a conversation that is only on this device. Otherwise the app would first upload it to the cloud. */
    addConversation(id: string, title: string, time: string, messageCount = 0): void {
      const field_versions = JSON.stringify({ title: time, system_prompt: time, project_id: time, pinned_at: time });
      const times = { created_at: time, updated_at: time, last_message_at: time };
      const sizes = { message_count: messageCount, field_versions };
      repositories.conversations.create({ id, title, storage_scope: 'device', ...sizes, ...times });
    },
    addMessages: repositories.messages.bulkCreate,
    inTransaction: (work: () => void) => service.getDb().transaction(work)(),
    close: () => service.close(),
  };
}

/** The given number of minutes after the beginning of the year. */
export const timeOf = (minute: number) => new Date(Date.UTC(2026, 0, 1) + minute * 60_000).toISOString();
