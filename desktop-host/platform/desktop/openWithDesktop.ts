import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { BusClient } from './busClient';

/** Timeout, long enough to get the error if no program can open the target. */
const ANSWER_LIMIT_MS = 5000;

/** Opens a file or URL in its default program, with additional environment variables. Rejects if there is none. */
export function openWithDesktop(target: string, variables: Record<string, string>): Promise<void> {
  return new Promise((resolve, reject) => {
    const env = { ...process.env, ...variables };
    const opener = spawn('xdg-open', [target], { stdio: 'ignore', detached: true, env });
    opener.unref();
    opener.on('error', reject);
    // On some desktops, `xdg-open` runs as long as the program that it has opened.
    setTimeout(resolve, ANSWER_LIMIT_MS).unref();
    opener.on('exit', (status) => {
      if (status === 0) resolve();
      else reject(new Error(`The desktop could not open ${target}`));
    });
  });
}

/** Shows a file in the file manager. Selects it if the file manager supports that, and otherwise opens its folder. */
export async function revealFile(bus: BusClient, path: string, variables: Record<string, string>): Promise<void> {
  const manager = 'org.freedesktop.FileManager1';
  const items = [[pathToFileURL(path).href], variables.DESKTOP_STARTUP_ID ?? ''];
  try {
    await bus.call(manager, '/org/freedesktop/FileManager1', `${manager}.ShowItems`, 'ass', items);
  } catch {
    await openWithDesktop(dirname(path), variables);
  }
}
