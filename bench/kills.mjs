// Uses the app, kills it at random moments and compares what the screen had shown with what is found afterwards, as often
// as asked: chats with files, replies whose connection breaks, text that was never sent, and notes. It names each loss, and
// fails in the end when there was one. Run it with `node bench/kills.mjs 200`.
import { spawn } from 'node:child_process';

const [rounds = '20'] = process.argv.slice(2);
const args = ['vitest', 'run', '--config', 'e2e/vitest.config.ts', 'e2e/kills'];
const tests = spawn('npx', args, { stdio: 'inherit', env: { ...process.env, KILL_ROUNDS: rounds } });
tests.on('close', (status) => {
  process.exitCode = status ?? 1;
});
