// Makes a fresh checkout ready: npm packages when the lock file changed, and the Debian packages the app needs.
// It runs before everything else, so it uses nothing but Node.js itself.
import { execFileSync, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findChromium } from './chromium.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));
const stampFile = join(root, 'node_modules', '.installed-lock');

const SYSTEM_NEEDS = [
  { debianPackage: 'chromium', why: 'shows the windows', isThere: () => findChromium() !== undefined },
  {
    debianPackage: 'gnome-keyring',
    why: 'keeps the key of your secrets',
    isThere: () => hasCommand('gnome-keyring-daemon'),
  },
  { debianPackage: 'libsecret-tools', why: 'reads that key', isThere: () => hasCommand('secret-tool') },
  { debianPackage: 'dbus', why: 'connects to the secret service', isThere: () => hasCommand('dbus-run-session') },
  { debianPackage: 'xvfb', why: 'is the display of the tests', isThere: () => hasCommand('Xvfb') },
];

installNpmPackages();
installSystemPackages();

function installNpmPackages() {
  const lock = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  if (existsSync(stampFile) && readFileSync(stampFile, 'utf8') === lock) return;
  console.log('Installing the npm packages…');
  // Not `npm ci`: it deletes every package first, also those that a running app or test is using.
  execFileSync('npm', ['install', '--no-audit', '--no-fund'], { cwd: root, stdio: 'inherit' });
  writeFileSync(stampFile, lock);
}

function installSystemPackages() {
  const missing = SYSTEM_NEEDS.filter((need) => !need.isThere());
  if (missing.length === 0) return;
  const names = missing.map((need) => need.debianPackage);

  if (process.getuid?.() === 0 && hasCommand('apt-get')) {
    console.log(`Installing ${names.join(', ')}…`);
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    spawnSync('apt-get', ['update', '-qq'], { stdio: 'inherit', env });
    const install = spawnSync('apt-get', ['install', '-y', '-qq', ...names], {
      stdio: ['ignore', 'ignore', 'inherit'],
      env,
    });
    if (install.status === 0) return;
  }

  console.error('Some programs are missing:');
  for (const { debianPackage, why } of missing) console.error(`  ${debianPackage} (${why})`);
  console.error(`On Debian: sudo apt-get install ${names.join(' ')}`);
  process.exit(1);
}

/** @param {string} name */
function hasCommand(name) {
  return (process.env.PATH ?? '').split(delimiter).some((folder) => existsSync(join(folder, name)));
}
