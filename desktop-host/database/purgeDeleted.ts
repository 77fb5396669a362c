import { setTimeout as pause } from 'node:timers/promises';
import type { Database } from 'better-sqlite3';
import type { Repositories } from './createRepositories';

/** Until then, another device may restore what was deleted here. */
const KEPT_MS = 30 * 24 * 3_600_000;

const FIRST_DELAY_MS = 60_000;
const INTERVAL_MS = 24 * 3_600_000;

/** Between two short transactions, so that the host can respond to the pages. */
const STEP_DELAY_MS = 20;
const PAGES_PER_STEP = 500;
/** A merge that changes fewer rows had nothing left to do. */
const FEWEST_MERGE_CHANGES = 2;

type Purged = Pick<Repositories, 'conversations' | 'messages' | 'projects' | 'memories'>;

/** Purges the open database soon after the start and then once a day, until it is closed. */
export async function startPurging(db: Database, repositories: Purged): Promise<void> {
  for (let delayMs = FIRST_DELAY_MS; ; delayMs = INTERVAL_MS) {
    await pause(delayMs, undefined, { ref: false });
    if (!db.open) return;
    await purgeDeleted(db, repositories).catch((error) => {
      if (db.open) console.warn('[DatabaseService] Could not purge what was deleted:', error);
    });
  }
}

/**
 * Erases the contents of everything that was deleted more than 30 days ago, and returns their space to the disk. What
 * the cloud hasn't confirmed yet is kept: `markSynced` sets the time of a deletion to that of its confirmation.
 */
export async function purgeDeleted(db: Database, repositories: Purged, now = Date.now()): Promise<void> {
  const { conversations, messages, projects, memories } = repositories;
  const before = new Date(now - KEPT_MS).toISOString();
  const purges = { conversations: conversations.hardDelete, messages: messages.hardDelete, projects: projects.delete };
  let purgedCount = 0;
  for (const [table, purge] of Object.entries({ ...purges, memories: memories.delete })) {
    const condition = 'deleted_at < ? AND id NOT IN (SELECT row_id FROM sync_log WHERE synced_at IS NULL)';
    const selectIds = db.prepare<[string], string>(`SELECT id FROM ${table} WHERE ${condition}`).pluck();
    const selectIsDue = db.prepare(`SELECT 1 FROM ${table} WHERE ${condition} AND id = ?`);
    for (const id of selectIds.all(before)) {
      if (!db.open) return;
      // It may have been restored in the meantime.
      if (!selectIsDue.get(before, id)) continue;
      purge(id);
      purgedCount += 1;
      await pause(STEP_DELAY_MS);
    }
  }
  if (purgedCount > 0) await mergeIndex(db);
  while (db.open && Number(db.pragma('freelist_count', { simple: true })) > 0) {
    const freeCount = db.pragma('freelist_count', { simple: true });
    db.pragma(`incremental_vacuum(${PAGES_PER_STEP})`);
    // Files that couldn't be converted keep their free pages.
    if (db.pragma('freelist_count', { simple: true }) === freeCount) break;
    await pause(STEP_DELAY_MS);
  }
  // The log would still contain the old pages.
  if (db.open) db.pragma('wal_checkpoint(TRUNCATE)');
}

/** Merges the whole search index, step by step. Until then it contains the words of deleted messages. */
async function mergeIndex(db: Database): Promise<void> {
  const countChanges = db.prepare<[], number>('SELECT total_changes()').pluck();
  // A negative number begins to merge all parts of the index, and a positive one continues.
  for (let pages = -PAGES_PER_STEP; db.open; pages = PAGES_PER_STEP) {
    const before = countChanges.get() ?? 0;
    db.prepare("INSERT INTO messages_fts (messages_fts, rank) VALUES ('merge', ?)").run(pages);
    if ((countChanges.get() ?? 0) - before < FEWEST_MERGE_CHANGES) return;
    await pause(STEP_DELAY_MS);
  }
}
