// Uses the app, kills it at random moments and compares what it had shown with what is still there afterwards: chats
// with files, replies whose connection breaks, unsent text, and notes. Prints each loss, and fails at the end if there
// was one. Run it with the number of rounds: `node bench/kills.mjs 200`.
import { spawn } from 'node:child_process';

const [rounds = '20'] = process.argv.slice(2);
const args = ['vitest', 'run', '--config', 'e2e/vitest.config.ts', 'e2e/kills'];
const tests = spawn('npx', args, { stdio: 'inherit', env: { ...process.env, KILL_ROUNDS: rounds } });
tests.on('close', (status) => {
  process.exitCode = status ?? 1;
});
