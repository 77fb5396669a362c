import { spawn } from 'node:child_process';

/**
 * Starts a program that the app needs until it exits. Ctrl+C in the terminal doesn't reach the program. It is
 * terminated when this process exits, even after a crash.
 * @param {string} command
 * @param {string[]} args
 * @param {import('node:child_process').SpawnOptions} options
 */
export function spawnCompanion(command, args, options) {
  return spawn('setpriv', ['--pdeathsig', 'TERM', command, ...args], { ...options, detached: true });
}
