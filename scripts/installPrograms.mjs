import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { createInterface } from 'node:readline/promises';
import { showProgress } from './showProgress.mjs';

/**
 * With `isOptional`, the app also starts without the package.
 * @typedef {{ debianPackage: string, why: string, isThere: () => boolean, isOptional?: boolean }} Need
 */

/**
 * Installs missing Debian packages: immediately as root, otherwise after the user agrees in the terminal. If that isn't
 * possible or fails, prints a hint and exits the process, unless all of them are optional.
 * @param {Need[]} needs
 */
export async function installPrograms(needs) {
  const missing = needs.filter((need) => !need.isThere());
  if (missing.length === 0) return;
  const names = missing.map((need) => need.debianPackage);
  console.log('The app needs some packages that are not installed yet:');
  for (const { debianPackage, why } of missing) console.log(`  ${debianPackage} (${why})`);

  const isRoot = process.getuid?.() === 0;
  if (names.includes('chromium') && !offersChromium()) {
    console.error('This system offers Chromium only as a snap, which cannot show the app.');
    console.error('Install Google Chrome, Microsoft Edge or Brave as a Debian package, and start the app again.');
  } else if (hasCommand('apt-get') && (isRoot || (await isAllowed()))) {
    const prefix = isRoot ? [] : ['sudo'];
    // Waits for other installations, such as the system's own updates.
    const apt = [...prefix, 'env', 'DEBIAN_FRONTEND=noninteractive', 'apt-get', '-o', 'DPkg::Lock::Timeout=600'];
    // Without a network, apt would silently retry for minutes.
    const atOnce = ['-o', 'Acquire::Retries=0'];
    const isReached = run([...apt, ...atOnce, '-o', 'APT::Update::Error-Mode=any', 'update', '-qq']);
    if (await install([...apt, ...(isReached ? [] : atOnce)], names)) return;
    console.error('They could not be installed. The lines above say why.');
  } else {
    console.error(`On Debian: sudo apt-get install ${names.join(' ')}`);
  }
  if (!missing.every((need) => need.isOptional)) process.exit(1);
}

/** @param {string} name */
export function hasCommand(name) {
  return (process.env.PATH ?? '').split(delimiter).some((folder) => existsSync(join(folder, name)));
}

async function isAllowed() {
  if (!process.stdin.isTTY || !process.stdout.isTTY || !hasCommand('sudo')) return false;
  const terminal = createInterface({ input: process.stdin, output: process.stdout });
  const answer = await terminal.question('Install them now with sudo? (y/n) ');
  terminal.close();
  return /^y(es)?$/i.test(answer.trim());
}

/** @param {string[]} command */
function run([program = '', ...args]) {
  return spawnSync(program, args, { stdio: ['inherit', 'ignore', 'inherit'] }).status === 0;
}

/**
 * @param {string[]} apt
 * @param {string[]} names
 */
async function install(apt, names) {
  const [program = '', ...args] = [...apt, '-o', 'APT::Status-Fd=1', 'install', '-y', '-qq', ...names];
  const installation = spawn(program, args, { stdio: ['inherit', 'pipe', 'inherit'] });
  const progress = showProgress('Installing them');
  createInterface({ input: installation.stdout }).on('line', (line) => {
    // For example "dlstatus:3:41.5:Retrieving file 3 of 9". apt first downloads all packages (dl), then installs them
    // (pm).
    const [, step, percent] = /^(dl|pm)status:.*?:([\d.]+):/.exec(line) ?? [];
    if (step) progress.update((Number(percent) / 100 + (step === 'pm' ? 1 : 0)) / 2);
  });
  const [status] = await once(installation, 'close');
  progress.end();
  return status === 0;
}

/** Returns whether apt offers the browser itself. On some systems the package only installs the snap. */
function offersChromium() {
  /** @param {string} name */
  const describe = (name) => String(spawnSync('apt-cache', ['show', name]).stdout ?? '');
  const isListed = describe('chromium') !== '' || describe('dbus') === ''; // empty before the first `apt-get update`
  return isListed && !/\bsnapd?\b/i.test(describe('chromium'));
}
