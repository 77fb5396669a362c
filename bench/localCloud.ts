// How long requests to the local cloud take as its database grows. The times should stay the same.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startCloud } from '../local-cloud/startCloud';
import { median } from './measure';

/**
 * Has to ascend, because one database keeps growing through all sizes and nothing is deleted in
 * between.
 */
const SIZES_MB = [1, 20, 40, 80, 160];
const MESSAGES_IN_CONVERSATION = 50;
const CONTENT = 'word and '.repeat(220); // about 2 KB
const ROUNDS = 20;

const folder = mkdtempSync(join(tmpdir(), 'local-cloud-'));
const cloud = await startCloud({ file: join(folder, 'cloud.db') });
const credentials = { email: 'mara@example.com', password: 'correct horse battery' };
/**
 * Declared before the sign-up, because `send` already reads it for the header of that request.
 */
let accessToken = '';
accessToken = (await send('POST /auth/v1/signup', credentials)).access_token ?? '';
let storedMb = 0;
let conversations = 0;

try {
  for (const size of SIZES_MB) {
    // A conversation adds 50 × 1,980 characters, or 0.099 MB, so the first size takes 11 of them.
    // That also creates `c0` and `c1`, which the requests below need.
    while (storedMb < size) await addConversation();
    // The single messages go to `c0`, so that `c1`, which is read below, keeps its 50 messages at
    // every size.
    const times = {
      'one message': await measure(() => push([message('c0')])),
      'latest changes': await measure(async () => {
        const { data } = await send('GET /v1/sync/status');
        // Starts 5 before the number that the status reports, so the request asks for the newest
        // changes only, however large the database is. The time covers both requests.
        await send(`GET /v1/sync/pull?since=${Number(data) - 5}`);
      }),
      'list of conversations': await measure(() => send('GET /v1/conversations?limit=50')),
      'a conversation': await measure(() => send('GET /v1/conversations/c1/messages')),
    };
    console.log(`${size} MB:`, times);
  }
} finally {
  await cloud.close();
  rmSync(folder, { recursive: true });
}

/**
 * Takes the method and the path in one string, separated by a space. An answer outside 200 to 299
 * throws and so ends the run, as a failed request would give a misleading time.
 */
async function send(route: string, body?: object) {
  const [method, path] = route.split(' ');
  const headers = { Authorization: `Bearer ${accessToken}` };
  const response = await fetch(cloud.url + path, { method, headers, body: body && JSON.stringify(body) });
  if (!response.ok) throw new Error(`${route} answered ${response.status}`);
  return (await response.json()) as { access_token?: string; data?: unknown };
}

async function measure(act: () => Promise<unknown>): Promise<string> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const start = performance.now();
    await act();
    times.push(performance.now() - start);
  }
  return `${median(times).toFixed(1)} ms`;
}

async function addConversation(): Promise<void> {
  const id = `c${conversations++}`;
  const data = { id, title: `Chat ${id}`, updated_at: new Date().toISOString(), field_versions: {} };
  const messages = Array.from({ length: MESSAGES_IN_CONVERSATION }, () => message(id));
  await push([{ table: 'chat.conversations', operation: 'INSERT', data }, ...messages]);
  // Counts only the text of the messages, so the file itself is larger than the size printed.
  storedMb += (MESSAGES_IN_CONVERSATION * CONTENT.length) / 1e6;
}

/**
 * A new random id makes each call a new row, also when `measure` repeats it.
 */
function message(conversationId: string) {
  const data = { id: crypto.randomUUID(), conversation_id: conversationId, role: 'user', content: CONTENT };
  return { table: 'chat.messages', operation: 'INSERT', data: { ...data, created_at: new Date().toISOString() } };
}

function push(changes: object[]) {
  return send('POST /v1/sync/push', { changes });
}
