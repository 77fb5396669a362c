import { resolve } from 'node:path';

/** An error whose message tells the user what keeps the app from starting. */
export class StartError extends Error {}

/** Also matches the output of programs that npm runs. */
const NO_SPACE = /ENOSPC|EDQUOT|no space left on device|disk quota exceeded/i;

/** @param {unknown} error an error, or the output of a program */
export function isDiskFull(error) {
  return NO_SPACE.test(String(error));
}

/** @param {string} folder */
export function diskFullError(folder) {
  return new StartError(`There is no space left in ${resolve(folder)}. Free some space, then try again.`);
}

/** @param {string} folder */
export function notWritableError(folder) {
  return new StartError(`Quorvanel is not allowed to write to ${folder}. Allow it, then try again.`);
}

/** Returns the advice for an error that was printed whole. */
export function whereIsReason() {
  return process.stderr.isTTY ? 'The lines above say why.' : 'In a terminal, "npm start" shows why.';
}
