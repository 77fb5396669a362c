/*
 * Runs `answerAppRequest` on a real temporary folder, because its protection against symbolic
 * links depends on the file system. The pages lie in a subfolder, with files beside it that must
 * stay out of reach. Requests go straight to the function, without a page session.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { answerAppRequest } from './appScheme';

const folder = mkdtempSync(join(tmpdir(), 'app-scheme-'));
const root = join(folder, 'pages');
mkdirSync(join(root, 'assets'), { recursive: true });
writeFileSync(join(root, 'index.html'), '<p>entry</p>');
writeFileSync(join(root, 'assets/app.js'), 'start()');
writeFileSync(join(folder, 'secret.txt'), 'secret');
symlinkSync(join(folder, 'secret.txt'), join(root, 'link.txt'));
// The name begins with that of the root folder, so a comparison of prefixes without a separator
// would take its files for pages.
mkdirSync(join(folder, 'pages-old'));
writeFileSync(join(folder, 'pages-old/secret.txt'), 'secret');
symlinkSync(join(folder, 'pages-old'), join(root, 'old'));
afterAll(() => rmSync(folder, { recursive: true }));

const request = (url: string, method = 'GET') => answerAppRequest(new Request(url, { method }), root);

test.each([
  ['quorvanel://app/index.html?window=quick-ask', '<p>entry</p>', true],
  ['quorvanel://app/assets/app.js', 'start()', false],
  // An empty path also serves the entry file, but only the entry's own URL gets the policy.
  ['quorvanel://app', '<p>entry</p>', false],
])('%s is served', async (url, body, hasPolicy) => {
  const response = await request(url);
  expect(response.status).toBe(200);
  expect(await response.text()).toBe(body);
  expect(response.headers.has('content-security-policy')).toBe(hasPolicy);
  expect(response.headers.get('x-content-type-options')).toBe(hasPolicy ? 'nosniff' : null);
});

// Refused URLs get the same answer as missing files. The scheme has no default port, so `:80`
// stays part of the host and doesn't match. `%E0%A4%A` is cut off within a character and can't be
// decoded.
test.each([
  'quorvanel://app/missing.js',
  'quorvanel://app/assets',
  'quorvanel://app/link.txt',
  'quorvanel://app/old/secret.txt',
  'quorvanel://app/..%2Fsecret.txt',
  'quorvanel://app/..%5csecret.txt',
  'quorvanel://app/assets/..\\app.js',
  'quorvanel://app/index.html%00',
  'quorvanel://app/%E0%A4%A',
  'quorvanel://other/index.html',
  'quorvanel://app:80/index.html',
])('%s is not found', async (url) => {
  const response = await request(url);
  expect([response.status, await response.text()]).toEqual([404, 'Not found']);
});

// HEAD has to give the status and type of a GET, but no body.
test('only GET and HEAD are allowed', async () => {
  const head = await request('quorvanel://app/index.html', 'HEAD');
  expect([head.status, head.headers.get('content-type'), await head.text()]).toEqual([
    200,
    expect.stringContaining('text/html'),
    '',
  ]);
  const post = await request('quorvanel://app/index.html', 'POST');
  expect([post.status, post.headers.get('allow')]).toEqual([405, 'GET, HEAD']);
});
