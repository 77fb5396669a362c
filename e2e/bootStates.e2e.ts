/*
 * Starts the app in situations where it can't simply open the user's profile, and checks which
 * message it shows and whether the offered way out works. One signed-in user data folder is
 * prepared up front; tests that need a signed-in user copy it and harm only their copy. The tests
 * share one cloud, so replies that are set for a single request must be used up by the test that
 * sets them.
 */
import { cpSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { text } from '../local-cloud/replyScript';
import { type Cloud, fail, ok, startCloud } from '../local-cloud/startCloud';
import { closePageBy, createFolder, startApp } from './app';

let folders: string;
let signedIn: string;
let cloud: Cloud;

beforeAll(async () => {
  folders = createFolder();
  signedIn = join(folders, 'signed-in');
  cloud = await startCloud();
  const app = await startApp({ userDataFolder: signedIn, cloud, signedInAs: 'mara@example.com' });
  await app.page.getByText('No conversations yet').waitFor();
  // The tests copy this folder, so the app must have stopped writing to it.
  await app.stop();
});
afterAll(() => cloud.close());

/**
 * Overwrites the files with the database's name in their path, at any depth, so files that SQLite
 * keeps beside the database are hit too. The content is 7 × 999 = 6,993 bytes of plain text,
 * without the header of a SQLite file. Call it only while no app is using the folder.
 */
function damageDatabase(folder: string): void {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' });
  for (const file of files.filter((name) => name.includes('quorvanel.db'))) {
    writeFileSync(join(folder, file), 'damaged'.repeat(999));
  }
}

// A row names only what differs from a normal start: without `cloud` the shared one is used,
// without `damage` the copy stays intact. The row that passes `startCloud` itself gets a new
// cloud, which never issued the session in the copied folder.
test.each([
  {
    cause: 'the cloud is down',
    // Started and closed again, so that the app is given a cloud that no longer answers.
    cloud: async () => {
      const closed = await startCloud();
      await closed.close();
      return closed;
    },
    title: 'Quorvanel couldn’t verify your sign-in',
  },
  {
    cause: 'the cloud has ended the session',
    cloud: startCloud,
    title: 'Your saved sign-in needs to be renewed',
  },
  {
    cause: 'the account no longer exists in the cloud',
    cloud: async () => {
      cloud.once('GET /v1/auth/me', fail(404, 'NOT_FOUND'));
      return cloud;
    },
    title: 'Your saved sign-in needs to be renewed',
  },
  {
    cause: 'the stored session cannot be decrypted',
    // Only the stored session is replaced, by text that was never encrypted. The database stays as
    // it was.
    damage: (folder: string) => writeFileSync(join(folder, 'supabase-auth.enc'), 'damaged'),
    title: 'Your saved sign-in needs to be renewed',
  },
  {
    cause: 'there is no secret service',
    env: { DBUS_SESSION_BUS_ADDRESS: 'unix:path=/nowhere' },
    title: 'Secure sign-in storage is unavailable',
  },
  {
    cause: 'the database is damaged',
    damage: damageDatabase,
    title: 'This local profile couldn’t be opened',
  },
])('shows an error when $cause', async ({ cause, title, ...situation }) => {
  // The cause doubles as the folder name, so it must be unique among the rows and valid in a path.
  const userDataFolder = join(folders, cause);
  cpSync(signedIn, userDataFolder, { recursive: true });
  situation.damage?.(userDataFolder);
  const app = await startApp({ userDataFolder, cloud: (await situation.cloud?.()) ?? cloud, env: situation.env });
  await app.page.getByText(title).waitFor();
  await app.stop();
});

test('sets a damaged profile aside and fetches its chats from the cloud', async () => {
  const userDataFolder = join(folders, 'set-aside');
  const app = await startApp({ userDataFolder, cloud, signedInAs: 'lea@example.com' });
  cloud.reply([text('Tulips do.')]);
  await app.page.getByRole('textbox').fill('What blooms in spring?');
  await app.page.keyboard.press('Enter');
  // The two messages are the question and its reply. Both must be in the cloud before the damage,
  // because the local copy can't bring them back.
  await expect.poll(() => cloud.account('lea@example.com').messages.size).toBe(2);
  await app.stop();

  damageDatabase(userDataFolder);
  const damaged = await startApp({ userDataFolder, cloud });
  await closePageBy(damaged.page.getByRole('button', { name: 'Set aside and restart' }).click());
  await damaged.relaunched();
  // The pattern passes over buttons whose name starts with "More" and ignores case. The page is
  // taken from `damaged` again, since the earlier one was closed by the restart.
  await damaged.page.getByRole('button', { name: /^(?!More).*blooms/i }).click();
  await damaged.page.getByText('Tulips do.').waitFor();
});

test('stops restarting if a restart opens no profile', async () => {
  const userDataFolder = join(folders, 'restart-loop');
  cpSync(signedIn, userDataFolder, { recursive: true });
  // The page can use the session, but the host's checks of it always fail.
  const me = 'GET /v1/auth/me';
  const { id, email, profile } = cloud.account('mara@example.com');
  // The three replies are meant for requests in this order: the host's check at the first start,
  // the page, and the host's check after the restart. With a different order the page couldn't use
  // the session, or the second start would succeed and there would be no loop to stop.
  cloud.once(me, fail(401, 'AUTH_INVALID'));
  cloud.once(me, ok({ user: { id, email, avatar_url: null, ...profile } }));
  cloud.once(me, fail(401, 'AUTH_INVALID'));
  const app = await startApp({ userDataFolder, cloud });
  await app.relaunched();
  await app.page.getByRole('heading', { name: 'Quorvanel stopped a restart loop' }).waitFor();
});

test('leaves an unreadable profile of an older release alone and starts a separate one', async () => {
  const userDataFolder = join(folders, 'older-release');
  mkdirSync(userDataFolder);
  // Lies directly in the user data folder, whereas the current release keeps its databases in
  // folders below `profiles/v1`.
  const oldDatabase = join(userDataFolder, 'quorvanel.db');
  writeFileSync(oldDatabase, 'unreadable');
  const app = await startApp({ userDataFolder, cloud, signedInAs: 'ida@example.com' });
  await app.page.getByRole('heading', { name: 'The older local profile can’t be opened' }).waitFor();

  await app.page.getByRole('button', { name: 'Create a separate profile' }).click();
  await closePageBy(app.page.getByRole('button', { name: 'Create separate profile' }).click());
  await app.relaunched();
  await app.page.getByText('No conversations yet').waitFor();
  // The same content as before shows that the new profile was created without writing to the old
  // file.
  expect(readFileSync(oldDatabase, 'utf8')).toBe('unreadable');
});
