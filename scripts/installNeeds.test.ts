import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  chmodSync,
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { beforeEach, describe, expect, onTestFinished, test } from 'vitest';

let checkout: string;

/** Stands in for the database, whose binary works only with the Node.js that it was compiled for. */
const DATABASE = `
  const abi = require('fs').readFileSync(__dirname + '/build/Release/better_sqlite3.node', 'utf8');
  if (abi !== process.versions.modules) throw new Error('compiled against a different Node.js version');
  module.exports = class {};
`;

const BINARY = 'node_modules/better-sqlite3/build/Release/better_sqlite3.node';

beforeEach(() => {
  checkout = mkdtempSync(join(tmpdir(), 'quorvanel-checkout-'));
  onTestFinished(() => rmSync(checkout, { recursive: true }));
  symlinkSync(process.execPath, join(checkout, 'node'));
  cpSync(import.meta.dirname, join(checkout, 'scripts'), { recursive: true });
  const lock = '{"packages":{}}';
  writeFileSync(join(checkout, 'package-lock.json'), lock);
  mkdirSync(join(checkout, 'node_modules/better-sqlite3/build/Release'), { recursive: true });
  writeFileSync(join(checkout, 'node_modules/better-sqlite3/index.js'), DATABASE);
  // The optional fonts are found, whether this machine has them or not.
  writeFileSync(join(checkout, 'fc-list'), '#!/bin/sh\necho font', { mode: 0o700 });
  // As after a start with an older Node.js.
  writeFileSync(join(checkout, BINARY), '1');
  writeFileSync(join(checkout, 'node_modules/.installed-lock'), `${createHash('sha256').update(lock).digest('hex')} 1`);
});

/** Runs the set-up with a stand-in for the npm beside Node.js. Returns what it was asked to do. */
function setUp(rebuild: string): { commands: string[]; error: string } {
  const log = join(checkout, 'npm.log');
  writeFileSync(log, '');
  writeFileSync(join(checkout, 'npm'), `#!/bin/sh\n[ "$1" = ping ] && exit\necho "$1 $2" >> ${log}\n${rebuild}`);
  chmodSync(join(checkout, 'npm'), 0o700);
  const program = `
    process.execPath = '${join(checkout, 'node')}';
    const { installNeeds } = await import('./scripts/installNeeds.mjs');
    await installNeeds('app').catch(({ message }) => console.error(message));`;
  const { stderr } = spawnSync(process.execPath, ['--input-type=module', '--eval', program], {
    cwd: checkout,
    env: { ...process.env, PATH: `${checkout}:${process.env.PATH}` },
  });
  return { commands: readFileSync(log, 'utf8').split('\n').filter(Boolean), error: String(stderr).trim() };
}

test('the database is rebuilt once for another Node.js, and again if its binary is missing', () => {
  const binary = join(checkout, BINARY);
  const rebuild = `mkdir -p ${dirname(binary)} && printf ${process.versions.modules} > ${binary}`;
  const rebuilt = { commands: ['rebuild better-sqlite3'], error: '' };
  expect(setUp(rebuild)).toEqual(rebuilt);
  expect(setUp(rebuild)).toEqual({ commands: [], error: '' });
  rmSync(binary);
  expect(setUp(rebuild)).toEqual(rebuilt);
});

test('if that fails, the database still works with the Node.js from before', () => {
  expect(setUp('exit 1').error).toContain('could not be installed');
  expect(readFileSync(join(checkout, BINARY), 'utf8')).toBe('1');
});

test('other starts can install npm packages while this one handles missing Debian packages', () => {
  // Runs when the Debian packages are checked.
  const tryLock = `flock --nonblock ${checkout} echo free >> ${checkout}/npm.log`;
  writeFileSync(join(checkout, 'fc-list'), `#!/bin/sh\n${tryLock}\necho font`);
  writeFileSync(join(checkout, BINARY), process.versions.modules);
  expect(setUp('').commands).toContain('free');
});

describe('after an update of the packages', () => {
  beforeEach(() => writeFileSync(join(checkout, 'package-lock.json'), '{"packages":{"new":{}}}'));

  test('an installation that was killed begins again, without what it had unpacked', () => {
    const halfUnpacked = join(checkout, 'node_modules/half-unpacked');
    setUp(`mkdir ${halfUnpacked}; kill -9 $PPID; sleep 60`);
    expect(existsSync(halfUnpacked)).toBe(true);
    expect(setUp('').commands).toContain('install --no-save');
    expect(existsSync(halfUnpacked)).toBe(false);
  });

  test('a full disk is reported in one line, although npm only warns of it', () => {
    const { error } = setUp("echo 'npm warn tar TAR_ENTRY_ERROR ENOSPC: no space left on device' >&2");
    expect(error).toMatch(/^There is no space left in .+$/);
  });
});
