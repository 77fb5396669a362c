import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statfsSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { buildSettings } from './buildSettings.mjs';
import { checkOwner } from './checkOwner.mjs';
import { diskFullError, StartError, whereIsReason } from './startError.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));
export const buildFolder = join(root, process.env.BUILD_FOLDER ?? 'build');
const KEEP_OLD_FILES_MS = 60 * 60 * 1000;
/** For all targets. With less, the bundlers would report each file that they can't write. */
const NEEDED_BYTES = 40 * 1024 * 1024;

/** @typedef {'pages' | 'host' | 'cloud'} TargetName */
/** @type {Record<TargetName, { madeOf: string[], build: (outDir: string) => Promise<unknown> }>} */
const targets = {
  pages: {
    madeOf: ['index.html', 'public', 'common', 'src', 'vite.config.ts', 'scripts/preloadMainWindow.mjs'],
    build: buildPages,
  },
  host: { madeOf: ['common', 'desktop-host', 'scripts'], build: buildHost },
  cloud: { madeOf: ['common', 'desktop-host', 'local-cloud', 'scripts', 'src'], build: buildCloud },
};

/** @type {import('esbuild').BuildOptions} */
const nodeBundle = {
  bundle: true,
  platform: 'node',
  format: 'esm',
  target: 'node20',
  packages: 'external',
  define: buildSettings,
};

/** @param {TargetName[]} names */
export function isBuilt(names) {
  return names.every((name) => readStamp(name) === makeStamp(name));
}

/**
 * Builds in a separate process, so that the app doesn't keep the memory that a build needs. Throws a `StartError` if
 * that fails.
 * @param {TargetName[]} names
 */
export async function build(names) {
  const builder = spawn(process.execPath, [fileURLToPath(new URL('build.mjs', import.meta.url)), ...names], {
    stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
  });
  let reason = `Quorvanel could not be built. ${whereIsReason()}`;
  builder.on('message', (message) => {
    reason = String(message);
  });
  const [code, signal] = await once(builder, 'close');
  if (code === 0) return;
  if (signal === 'SIGKILL') {
    reason = 'Quorvanel could not be built, probably for lack of memory. Close other programs, then try again.';
  } else if (signal) {
    reason = `Quorvanel could not be built: the builder crashed (${signal}). Delete ${join(root, 'node_modules')}, then try again.`;
  }
  throw new StartError(reason);
}

/**
 * Builds the targets whose files or settings have changed, into `build/` or the folder in `BUILD_FOLDER`.
 * @param {TargetName[]} names
 */
export async function buildChanged(names) {
  // Waits for all of them, so that the caller's message about a failure comes last.
  const outcomes = await Promise.allSettled(names.map(buildIfChanged));
  for (const outcome of outcomes) if (outcome.status === 'rejected') throw outcome.reason;
}

/** @param {TargetName} name */
function makeStamp(name) {
  return fingerprint([...targets[name].madeOf, 'scripts/buildChanged.mjs', 'package-lock.json']);
}

/** @param {TargetName} name */
function readStamp(name) {
  const file = stampFile(name);
  return existsSync(file) ? readFileSync(file, 'utf8') : null;
}

/** @param {TargetName} name */
function stampFile(name) {
  return join(buildFolder, `${name}.stamp`);
}

/** @param {TargetName} name */
async function buildIfChanged(name) {
  const stamp = makeStamp(name);
  if (readStamp(name) === stamp) return;
  checkOwner();
  const folder = join(buildFolder, name);

  mkdirSync(folder, { recursive: true });
  const { blocks, bavail, bsize } = statfsSync(folder); // some network disks report no blocks
  if (blocks > 0 && bavail * bsize < NEEDED_BYTES) throw diskFullError(buildFolder);
  const fresh = mkdtempSync(join(buildFolder, `.${name}-`));
  try {
    await targets[name].build(fresh);
    publish(fresh, folder);
  } finally {
    rmSync(fresh, { recursive: true, force: true });
  }
  writeFileSync(stampFile(name), stamp);
}

/**
 * Moves the built files into place one by one, `index.html` last, and deletes those from before the previous build. So
 * an app that runs on the previous build still finds its files, and two builds at once do no harm.
 * @param {string} fresh
 * @param {string} folder
 */
export function publish(fresh, folder) {
  /** @param {string} file */
  const builtAtMs = (file) => statSync(join(folder, file)).mtimeMs;
  const lastBuildMs = Math.max(...listFiles(folder).map(builtAtMs));
  const files = listFiles(fresh).sort((a, b) => Number(a === 'index.html') - Number(b === 'index.html'));
  for (const file of files) {
    mkdirSync(dirname(join(folder, file)), { recursive: true });
    renameSync(join(fresh, file), join(folder, file));
  }
  for (const file of listFiles(folder)) {
    const isOlder = lastBuildMs - builtAtMs(file) > KEEP_OLD_FILES_MS;
    if (isOlder && !files.includes(file)) rmSync(join(folder, file));
  }
}

/** @param {string[]} paths */
function fingerprint(paths) {
  const hash = createHash('sha256').update(JSON.stringify(buildSettings));
  for (const path of paths) hash.update(describeFiles(path));
  return hash.digest('hex');
}

/**
 * Cache: the targets share folders, and checking every file takes the longest if there is nothing to build.
 * @type {Map<string, string>}
 */
const knownStates = new Map();

/** @param {string} path */
function describeFiles(path) {
  const state = knownStates.get(path) ?? readState(path);
  knownStates.set(path, state);
  return state;
}

/** Contains no absolute paths, because the checkout may be moved or mounted elsewhere. @param {string} path */
function readState(path) {
  const place = join(root, path);
  if (!existsSync(place)) return '';
  const files = statSync(place).isDirectory() ? listFiles(place).map((file) => join(path, file)) : [path];
  return files
    .filter((file) => !/\.test\.tsx?$|\.md$/.test(file))
    .map((file) => {
      const { mtimeMs, size } = statSync(join(root, file));
      return `${file} ${mtimeMs} ${size}\n`;
    })
    .join('');
}

/** @param {string} folder */
function listFiles(folder) {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name).slice(folder.length + 1))
    .sort();
}

/** @param {string} outDir */
async function buildPages(outDir) {
  console.log('Building the pages…');
  const { build } = await import('vite');
  await build({ root, logLevel: 'warn', build: { outDir } });
}

/** @param {string} outDir */
async function buildHost(outDir) {
  const { build } = await import('esbuild');
  const pageScripts = listFiles(join(root, 'desktop-host')).filter((file) => file.endsWith('.entry.ts'));
  await Promise.all([
    build({ ...nodeBundle, entryPoints: [join(root, 'desktop-host/main.ts')], outdir: outDir }),
    build({
      entryPoints: pageScripts.map((file) => ({
        in: join(root, 'desktop-host', file),
        out: basename(file, '.entry.ts'),
      })),
      outdir: join(outDir, 'bridges'),
      bundle: true,
      format: 'iife',
      define: { 'process.platform': JSON.stringify(process.platform) },
    }),
  ]);
  cpSync(join(root, 'desktop-host/database'), join(outDir, 'database'), {
    recursive: true,
    filter: (file) => statSync(file).isDirectory() || file.endsWith('.sql'),
  });
}

/** @param {string} outDir */
async function buildCloud(outDir) {
  const { build } = await import('esbuild');
  await build({ ...nodeBundle, entryPoints: [join(root, 'local-cloud/start.ts')], outdir: outDir, splitting: true });
}
