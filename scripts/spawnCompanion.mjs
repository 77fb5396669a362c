import { spawn } from 'node:child_process';

/**
 * Starts a program that the app needs until its very end. Ctrl+C in the terminal doesn't reach it, and it ends when this
 * process does, however that happens.
 * @param {string} command
 * @param {string[]} args
 * @param {import('node:child_process').SpawnOptions} options
 */
export function spawnCompanion(command, args, options) {
  return spawn('setpriv', ['--pdeathsig', 'TERM', command, ...args], { ...options, detached: true });
}
