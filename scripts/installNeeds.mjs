// Makes a fresh checkout ready: npm packages when the lock file changed, and the Debian packages that the app needs.
// It runs before everything else, so it uses nothing but Node.js itself.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';
import { findChromium } from './chromium.mjs';
import { hasCommand, installPrograms } from './installPrograms.mjs';
import { showProgress } from './showProgress.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));
const PING_LIMIT_MS = 20_000;
/** Of the installation. Unpacking the packages, and building the database where it isn't ready-made, takes the rest. */
const FETCH_SHARE = 0.8;
const stampFile = join(root, 'node_modules', '.installed-lock');

/** @type {import('./installPrograms.mjs').Need[]} */
const APP_NEEDS = [
  { debianPackage: 'chromium', why: 'shows the windows', isThere: () => findChromium() !== undefined },
  { debianPackage: 'chromium-sandbox', why: 'locks web pages in', isThere: hasSandbox },
  {
    debianPackage: 'gnome-keyring',
    why: 'keeps the key of your secrets',
    isThere: () => hasCommand('gnome-keyring-daemon'),
  },
  { debianPackage: 'libsecret-tools', why: 'reads that key', isThere: () => hasCommand('secret-tool') },
  { debianPackage: 'dbus', why: 'connects to the secret service', isThere: () => hasCommand('dbus-daemon') },
  {
    debianPackage: 'fonts-noto-color-emoji',
    why: 'draws emoji, which are empty boxes without it',
    isThere: hasEmojiFont,
    isOptional: true,
  },
];
/** @type {import('./installPrograms.mjs').Need[]} */
const TEST_NEEDS = [
  { debianPackage: 'xvfb', why: 'is the display of the tests', isThere: () => hasCommand('Xvfb') },
  { debianPackage: 'openbox', why: 'moves the windows of the tests', isThere: () => hasCommand('openbox') },
  { debianPackage: 'picom', why: 'lets the windows of the tests be clear', isThere: () => hasCommand('picom') },
];
/** @type {import('./installPrograms.mjs').Need[]} */
const BUILD_NEEDS = ['python3', 'make', 'g++'].map((name) => ({
  debianPackage: name,
  why: 'builds the database, which is not ready-made for this machine',
  isThere: () => hasCommand(name),
}));

/** @param {{ forTests: boolean }} options */
export function areNeedsMet({ forTests }) {
  return (
    readInstalledLock() === makeLockStamp() && needsFor(forTests).every((need) => need.isOptional || need.isThere())
  );
}

/** @param {{ forTests: boolean }} options */
export async function installNeeds({ forTests }) {
  const needs = needsFor(forTests);
  if (readInstalledLock() !== makeLockStamp()) await installNpmPackages(needs);
  await installPrograms(needs);
}

/** @param {boolean} forTests */
function needsFor(forTests) {
  return forTests ? [...APP_NEEDS, ...TEST_NEEDS] : APP_NEEDS;
}

function readInstalledLock() {
  return existsSync(stampFile) ? readFileSync(stampFile, 'utf8') : null;
}

function makeLockStamp() {
  return createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
}

/** @param {import('./installPrograms.mjs').Need[]} otherNeeds */
async function installNpmPackages(otherNeeds) {
  checkNetwork();
  let errors = await runNpmInstall();
  if (errors?.includes('gyp ERR!') && BUILD_NEEDS.some((need) => !need.isThere())) {
    await installPrograms([...BUILD_NEEDS, ...otherNeeds]); // all at once, so that nobody is asked twice
    errors = await runNpmInstall();
  }
  if (errors !== null) {
    console.error(errors);
    console.error('The npm packages could not be installed. The lines above say why.');
    process.exit(1);
  }
  writeFileSync(stampFile, makeLockStamp());
}

/** Without a network, npm would try again for more than a minute, in silence. */
function checkNetwork() {
  const ping = ['ping', '--fetch-retries=0', `--fetch-timeout=${PING_LIMIT_MS}`];
  const { status, stderr } = spawnSync('npm', ping, { cwd: root, encoding: 'utf8' });
  const hasAnswered = status === 0 || /code E\d{3}/.test(stderr); // some registries know no such question
  if (hasAnswered) return;
  const reason = /reason: (.+)/.exec(stderr)?.[1];
  const advice = reason?.includes('certificate')
    ? 'If your network reads what it passes on, name the file with its certificate in NODE_EXTRA_CA_CERTS.'
    : 'Is there a network?';
  console.error(`The npm packages cannot be fetched${reason ? `: ${reason}` : ''}. ${advice}`);
  process.exit(1);
}

/** Answers what npm says about its failure, or null. */
async function runNpmInstall() {
  // Not `npm ci`: it deletes every package first, also those that a running app or test is using.
  const npm = spawn('npm', ['install', '--no-audit', '--no-fund', '--loglevel=http'], {
    cwd: root,
    stdio: ['inherit', 'ignore', 'pipe'],
  });
  const progress = showProgress('Installing the npm packages');
  progress.update(0);
  const packageCount = countNpmPackages();
  let fetchedCount = 0;
  let errors = '';
  createInterface({ input: npm.stderr }).on('line', (line) => {
    if (!/^npm http /.test(line)) errors += `${line}\n`;
    else if (line.includes('.tgz ')) progress.update((++fetchedCount / packageCount) * FETCH_SHARE);
  });
  const [status] = await once(npm, 'close');
  progress.end();
  return status === 0 ? null : errors;
}

/** Some are for other systems, and stay there. */
function countNpmPackages() {
  /** @type {{ packages: Record<string, { os?: string[], cpu?: string[] }> }} */
  const { packages } = JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8'));
  const { platform, arch } = process;
  return Object.values(packages).filter(
    ({ os = [platform], cpu = [arch] }) => os.includes(platform) && cpu.includes(arch),
  ).length;
}

/** Debian packs it apart from the browser, which doesn't start without it. As root the browser has none. */
function hasSandbox() {
  const browser = findChromium();
  const isFromDebian = browser === undefined || browser === '/usr/lib/chromium/chromium';
  return !isFromDebian || process.getuid?.() === 0 || existsSync('/usr/lib/chromium/chrome-sandbox');
}

function hasEmojiFont() {
  return String(spawnSync('fc-list', [':color=true:charset=1f600']).stdout ?? '') !== '';
}
