// Measures the local database with 200,000 messages in 5,000 conversations, next to the same statements without any of
// our code around them, on the same file. Run it with `node bench/database.mjs`.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { MessageInput } from '../common/bridge/bridgeTypes';
import { createRepositories } from '../desktop-host/database/createRepositories';
import { DatabaseService } from '../desktop-host/database/databaseService';
import type { StringEncryption } from '../desktop-host/platform/platform';
import { median, time } from './measure';

const CONVERSATIONS = 5_000;
const TURNS_EACH = 20;
const PAGE_SIZE = 50;
const ROUNDS = 400;

/**
 * Only these two members exist at run time, whatever the cast says.
 */
const noEncryption = { isAvailable: false, backend: null } as StringEncryption;
const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));
const path = join(folder, 'quorvanel.db');
/**
 * Resolved from the working directory, so the benchmark has to be started in the root of the
 * project.
 */
const service = new DatabaseService(join(process.cwd(), 'desktop-host/database'));
const { log } = console;
// Silences whatever the measured code prints. The results go through `log`, which was taken
// before.
console.log = () => {};

try {
  service.initialize(path);
  fill();
  service.close();

  // Closing stays outside the timed part. The first round closes a service that is closed already,
  // and the last one leaves it open for the comparisons below.
  const openings = Array.from({ length: 10 }, () => {
    service.close();
    return time(() => service.initialize(path));
  });
  log(`open and check the file        ${median(openings).toFixed(1)} ms`);
  compareReads();
  compareWrites();
} finally {
  // Comes before the removal, so that the database file is no longer open when its folder goes.
  service.close();
  rmSync(folder, { recursive: true });
}

function fill(): void {
  const { conversations, messages } = createRepositories(service.getDb(), noEncryption);
  // The fixed seed gives the same text in every run, which keeps the results comparable.
  const random = createRandom(7);
  for (let c = 0; c < CONVERSATIONS; c++) {
    conversations.create({ id: `c${c}`, title: `Conversation ${c}`, message_count: TURNS_EACH * 2 });
    const turns = Array.from({ length: TURNS_EACH }, (_, turn): MessageInput[] => {
      // Conversations start a minute apart and turns a second apart. A question and its answer
      // share one time, so only the order of insertion tells which came first.
      const created_at = new Date(Date.UTC(2026, 0, 1) + c * 60_000 + turn * 1_000).toISOString();
      const message = { conversation_id: `c${c}`, created_at };
      return [
        { ...message, id: `c${c}-${turn}-q`, role: 'user', content: words(random, 20) },
        { ...message, id: `c${c}-${turn}-a`, role: 'assistant', content: words(random, 120) },
      ];
    });
    messages.bulkCreate(turns.flat());
  }
}

function compareReads(): void {
  const db = service.getDb();
  const { messages } = createRepositories(db, noEncryption);
  const columns = `
    SELECT *, (
      SELECT json_group_array(json_object(
        'id', id, 'message_id', message_id, 'file_name', file_name, 'mime_type', mime_type, 'size_bytes', size_bytes,
        'url', url, 'thumbnail_base64', thumbnail_base64, 'created_at', created_at
      )) FROM attachments WHERE message_id = messages.id
    ) AS attachments_json FROM messages
  `;
  // Sorts by rowid after the time, which puts an answer before its question when the newest come
  // first. The bound '9' used below is greater than any time of this data, as text that starts
  // with '2' sorts before it, so both sides read the newest page.
  const barePage = db.prepare(`
    ${columns} WHERE conversation_id = ? AND deleted_at IS NULL AND created_at < ?
    ORDER BY created_at DESC, rowid DESC LIMIT ?
  `);
  // 37 and 5,000 have no common factor, so the 400 rounds read 400 different conversations: 0, 37,
  // 74 and so on, with round 136 wrapping to 32.
  compare(
    'list a page of messages',
    (round) => messages.listPage(`c${(round * 37) % CONVERSATIONS}`, '9', PAGE_SIZE),
    (round) => barePage.all(`c${(round * 37) % CONVERSATIONS}`, '9', PAGE_SIZE),
  );

  const bareSearch = db.prepare(`
    SELECT m.id, m.conversation_id, m.content, m.created_at, rank AS relevance
    FROM messages_fts JOIN messages m ON m.rowid = messages_fts.rowid
    WHERE messages_fts MATCH ? AND m.deleted_at IS NULL ORDER BY rank LIMIT 50
  `);
  // Among the 14 million words, `w9999` turns up about 150 times, while `w3` makes up some 3 % of
  // them. The common word gets only 20 rounds.
  for (const [kind, word, rounds] of [
    ['rare', 'w9999', ROUNDS],
    ['common', 'w3', 20],
  ] as const) {
    compare(
      `search for a ${kind} word (${db.prepare('SELECT count(*) FROM messages_fts WHERE messages_fts MATCH ?').pluck().get(word)} messages)`,
      () => messages.search(word),
      () => bareSearch.all(word),
      rounds,
    );
  }
}

function compareWrites(): void {
  const db = service.getDb();
  const { messageOutbox } = createRepositories(db, noEncryption);
  const random = createRandom(11);
  // Made in advance, so that the time to invent text isn't measured, and both sides write the same
  // text.
  const contents = Array.from({ length: ROUNDS }, () => words(random, 120));
  const now = new Date().toISOString();

  const insert = db.prepare(`
    INSERT INTO messages (id, conversation_id, role, content, status, created_at) VALUES (?, ?, 'user', ?, 'complete', ?)
  `);
  const index = db.prepare('INSERT INTO messages_fts (rowid, content) VALUES (?, ?)');
  const queue = db.prepare(
    "INSERT INTO sync_log (table_name, row_id, operation, payload) VALUES ('chat.messages', ?, 'INSERT', ?)",
  );
  // The three inserts share one transaction, and so one commit. Without it, each would be
  // committed on its own and the bare side would look slower.
  const [begin, commit] = [db.prepare('BEGIN'), db.prepare('COMMIT')];

  compare(
    'create a message with its sync-log row',
    (round) => {
      const id = `new-${round}`;
      const content = contents[round] ?? '';
      messageOutbox.persistCreate({
        create: { id, conversation_id: `c${round}`, role: 'user', content },
        duplicateUpdate: ['content'],
        syncLog: { table_name: 'chat.messages', row_id: id, operation: 'INSERT', payload: content },
      });
    },
    (round) => {
      // A prefix other than `new-` keeps the ids apart, since both sides write to the same table.
      const id = `bare-${round}`;
      const content = contents[round] ?? '';
      begin.run();
      const { lastInsertRowid } = insert.run(id, `c${round}`, content, now);
      // The index row takes the rowid of its message, which is what the search above joins on.
      index.run(lastInsertRowid, content);
      queue.run(id, content);
      commit.run();
    },
  );
}

/**
 * Times both functions in each round and prints their medians. A ratio above 1 means that our code
 * is slower than the bare statements.
 */
function compare(name: string, ours: (round: number) => unknown, bare: (round: number) => unknown, rounds = ROUNDS) {
  const times = { ours: [] as number[], bare: [] as number[] };
  for (let round = 0; round < rounds; round++) {
    // Each goes first every other time, so that neither gains more from a cache that the other has filled.
    const runs = [() => times.ours.push(time(() => ours(round))), () => times.bare.push(time(() => bare(round)))];
    // `reverse` applies to even rounds: round 0 runs the bare statements first, round 1 ours.
    for (const run of round % 2 ? runs : runs.reverse()) run();
  }
  const [a, b] = [median(times.ours), median(times.bare)];
  log(`${name}\n  ${a.toFixed(3)} ms, bare ${b.toFixed(3)} ms, ratio ${(a / b).toFixed(2)}`);
}

/** Returns random words distributed as in real text: a few are frequent, most are rare. */
function words(random: () => number, count: number): string {
  // The exponent is spread evenly, not the number: 0 gives `w1`, 0.5 gives `w100` and just under 1
  // gives `w9999`. So about half of all words fall on the first 99.
  return Array.from({ length: count }, () => `w${Math.floor(10_000 ** random())}`).join(' ');
}

/**
 * Returns a generator with a state of its own, whose numbers lie between 0 and 1. The seed must
 * not be 0, which would stay 0 for ever. The product stays far below 2 ** 53, so the remainder is
 * exact: seed 7 gives the state 337,897 and the number 0.000157.
 */
function createRandom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}
