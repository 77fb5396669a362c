// Uses the real database, but a bridge that only copies the data, so the times don't include the bridge of the app.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Calls, DatabaseCall, DesktopBridge } from '../common/bridge/bridgeTypes';
import { createTestChannels } from '../desktop-host/createTestChannels.testing';
import { createRepositories, type Repositories } from '../desktop-host/database/createRepositories';
import { registerDatabaseIpc } from '../desktop-host/database/databaseIpc';
import { DatabaseService } from '../desktop-host/database/databaseService';
import type { StringEncryption } from '../desktop-host/platform/platform';
import { useChatStore } from '../src/chat/chatStore';
import { hydrateFromDatabase } from '../src/mirror/hydrateFromDatabase';
import { startPersistenceListeners } from '../src/mirror/startPersistenceListeners';
import { median } from './measure';

const FEW = 5;
const MANY = 50_000;
const ROUNDS = 7;
const BURST = 1_000;

/**
 * Keeps the real function before it is silenced, so that the output consists of the results alone.
 */
const { log } = console;
console.log = () => {};
const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));
/**
 * The channels that the page has called, in order. `idle` watches its length, and the burst is
 * counted from it.
 */
const calls: string[] = [];

const few = await openProfile(FEW);
const many = await openProfile(MANY);
const times = { few: [] as number[], many: [] as number[], all: [] as number[] };
// The small and the large profile take turns, so a slow phase of the computer affects both. The
// large one comes last, which leaves its conversations in the store and its bridge on `window` for
// the burst below.
for (let round = 0; round < ROUNDS; round++) {
  times.few.push((await timeHydration(few)).firstMs);
  const { firstMs, allMs } = await timeHydration(many);
  times.many.push(firstMs);
  times.all.push(allMs);
}
const [a, b, c] = [times.few, times.many, times.all].map((all) => median(all).toFixed(1));
log(`fill the stores: ${FEW} conversations ${a} ms, the newest of ${MANY} ${b} ms, all of them ${c} ms`);

// Started only after the timed loads, so that filling the store isn't observed as a series of
// changes.
startPersistenceListeners();
const changed = useChatStore.getState().conversations.slice(0, 10);
// Forgets the calls made while loading. Emptied in place, because `invoke` and `idle` use this
// same array.
calls.length = 0;
const startedAt = performance.now();
for (let n = 0; n < BURST; n++) {
  // Goes round the ten conversations, so each gets 100 new titles, and the number of writes shows
  // how far changes are combined.
  useChatStore.getState().renameConversation(changed[n % changed.length]?.id ?? '', `Title ${n}`);
}
/**
 * Taken before the wait, so it covers the renaming itself and not the writes that follow later.
 */
const inStoreMs = performance.now() - startedAt;
await idle();
const writes = calls.filter((channel) => channel === 'db:conversations:persist-local').length;
log(`${BURST} changes of ${changed.length} conversations: ${writes} writes, ${inStoreMs.toFixed(0)} ms in the page`);

// The databases are closed before their folder is deleted, because some systems refuse to delete
// open files.
many.close();
few.close();
rmSync(folder, { recursive: true });

async function openProfile(conversationCount: number) {
  // The path starts at the working directory, so the benchmark has to be run from the root of the
  // project.
  const service = new DatabaseService(join(process.cwd(), 'desktop-host/database'));
  service.initialize(join(folder, `${conversationCount}.db`));
  const repositories = createRepositories(service.getDb(), { isAvailable: false, backend: null } as StringEncryption);
  const channels = createTestChannels();
  registerDatabaseIpc({
    ...channels,
    repositories,
    getCurrentDesktopIdentity: async () => ({ accountId: 'bench', authority: 'home' }),
    allowAuthorityBackfill: true,
  });
  await channels.call('db:local-profile:authorize', 'bench');
  // `transaction` returns a function, which is called at once with the arguments of `fill`. A
  // single transaction spares a commit for each of the 50,000 rows.
  service.getDb().transaction(fill)(repositories, conversationCount);
  return { ...channels, close: () => service.close() };
}

function fill({ conversations }: Repositories, count: number): void {
  for (let n = 0; n < count; n++) {
    // One minute apart, so a higher number is a newer conversation: `c0` is from the start of
    // January 1 and `c1440` from a day later.
    const time = new Date(Date.UTC(2026, 0, 1) + n * 60_000).toISOString();
    const field_versions = JSON.stringify({ title: time, system_prompt: time, project_id: time, pinned_at: time });
    conversations.create({
      id: `c${n}`,
      title: `Conversation ${n}`,
      field_versions,
      created_at: time,
      updated_at: time,
    });
  }
}

async function timeHydration({
  call,
}: Awaited<ReturnType<typeof openProfile>>): Promise<{ firstMs: number; allMs: number }> {
  const invoke = async (channel: keyof Calls, ...args: unknown[]) => {
    // `db:call-together` carries a list of calls. Their channels are noted one by one, so a write
    // inside such a bundle is counted like a single one.
    calls.push(...(channel === 'db:call-together' ? (args[0] as DatabaseCall[]).map((it) => it.channel) : [channel]));
    // Going through JSON copies the result, so the page never shares objects with the database
    // side. Channels outside the database get an empty success as their answer.
    return JSON.parse(
      JSON.stringify(channel.startsWith('db:') ? await call(channel, ...args) : { success: true, data: {} }),
    );
  };
  // Node has no `window`, so one is made here. Each call points it to the profile being timed.
  globalThis.window = { desktopBridge: { invoke } as DesktopBridge } as Window & typeof globalThis;
  // Every load starts from an empty list, whatever the previous round left there.
  useChatStore.setState({ conversations: [] });
  const start = performance.now();
  // Resolves when the first conversations are in the store. `isComplete` is a second promise, for
  // the rest.
  const { isComplete } = await hydrateFromDatabase();
  const firstMs = performance.now() - start;
  await isComplete;
  return { firstMs, allMs: performance.now() - start };
}

async function idle(): Promise<void> {
  // Ends when 20 ms pass without a new call. Starting at -1 guarantees at least one such wait,
  // even if nothing has been called yet; if three calls arrive meanwhile, it waits again.
  for (let seen = -1; seen < calls.length; ) {
    seen = calls.length;
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
}
