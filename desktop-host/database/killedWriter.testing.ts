/*
 * Creates messages in an endless loop, and edits or deletes some of them, each together with its
 * entry for the sync log. Nothing here ends the loop, so the process that starts it must also stop
 * it.
 */
import { writeSync } from 'node:fs';
import type { StringEncryption } from '../platform/platform';
import { createRepositories } from './createRepositories';
import { DatabaseService } from './databaseService';

// Writes until it is killed, for the test beside this file. Prints each write once it is done.

const [resources = '', path = '', round = ''] = process.argv.slice(2);
// Standard output carries the reports, and the service would mix its own log lines into them.
console.log = () => {};
const service = new DatabaseService(resources);
service.initialize(path);
const { messageOutbox } = createRepositories(service.getDb(), { isAvailable: false } as StringEncryption);

for (let n = 0; ; n++) {
  const syncLog = (row_id: string, operation: 'INSERT' | 'UPDATE' | 'DELETE') =>
    ({ table_name: 'chat.messages', row_id, operation }) as const;
  const id = `${round}-${n}`;
  // Adds 0 to 399 words, so that the writes differ in size.
  const content = `written ${id} ${'word '.repeat(n % 400)}`;
  messageOutbox.persistCreate({
    create: { id, conversation_id: 'c', role: 'user', content },
    duplicateUpdate: [],
    syncLog: syncLog(id, 'INSERT'),
  });
  // Written synchronously, so the report has left the process before the next change starts.
  writeSync(1, `created ${id}\n`);

  // Message 2 is only created, 1 is also edited, 0 is also deleted, and 3 goes through all three
  // steps.
  if (n % 2) {
    messageOutbox.persistUpdate({ id, update: { content: `edited ${id}` }, syncLog: syncLog(id, 'UPDATE') });
    writeSync(1, `edited ${id}\n`);
  }
  if (n % 3 === 0) {
    messageOutbox.persistDelete({ id, syncLog: syncLog(id, 'DELETE') });
    writeSync(1, `deleted ${id}\n`);
  }
}
