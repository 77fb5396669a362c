import './checkNode.mjs';
import { dirname } from 'node:path';
import { buildChanged, buildFolder } from './buildChanged.mjs';
import { diskFullError, isDiskFull, notWritableError, StartError } from './startError.mjs';

// Builds all targets if none are named.
const names = /** @type {import('./buildChanged.mjs').TargetName[]} */ (process.argv.slice(2));
try {
  await buildChanged(names.length > 0 ? names : ['pages', 'host', 'cloud']);
} catch (error) {
  const known = explain(error);
  if (!known) throw error;
  // `build` shows the message to the user.
  if (process.send) process.send(known.message);
  else console.error(known.message);
  process.exitCode = 1;
}

/** @param {unknown} error */
function explain(error) {
  if (error instanceof StartError) return error;
  if (isDiskFull(error)) return diskFullError(buildFolder);
  const { code = '', path = '', dest = path } = /** @type {NodeJS.ErrnoException & { dest?: string }} */ (error);
  // A start with sudo has left files that belong to root.
  if (/^(EACCES|EPERM|EROFS)$/.test(code)) return notWritableError(dirname(dest));
  return undefined;
}
