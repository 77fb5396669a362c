import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';

/** Starts an X server without a screen, and makes this process use it. Answers the way to end it. */
export async function startDisplay(): Promise<() => void> {
  const server: ChildProcess = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1600x1000x24'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const [number] = await once(server.stdio[3] as NodeJS.ReadableStream, 'data');
  process.env.DISPLAY = `:${String(number).trim()}`;
  return () => server.kill();
}
