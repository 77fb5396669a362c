import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { BusClient } from './busClient';

/** Long enough to find out that no program can open something. */
const ANSWER_LIMIT_MS = 5000;

/** Hands a file or a URL to its default program, with these variables more. Rejects when there is none. */
export function openWithDesktop(target: string, variables: Record<string, string>): Promise<void> {
  return new Promise((resolve, reject) => {
    const env = { ...process.env, ...variables };
    const opener = spawn('xdg-open', [target], { stdio: 'ignore', detached: true, env });
    opener.unref();
    opener.on('error', reject);
    // On a desktop without a manager of its own, it becomes the program and runs as long as that.
    setTimeout(resolve, ANSWER_LIMIT_MS).unref();
    opener.on('exit', (status) => {
      if (status === 0) resolve();
      else reject(new Error(`The desktop could not open ${target}`));
    });
  });
}

/** Shows a file selected in its folder, or just the folder where no file manager can select. */
export async function revealFile(bus: BusClient, path: string, variables: Record<string, string>): Promise<void> {
  const manager = 'org.freedesktop.FileManager1';
  const items = [[pathToFileURL(path).href], variables.DESKTOP_STARTUP_ID ?? ''];
  try {
    await bus.call(manager, '/org/freedesktop/FileManager1', `${manager}.ShowItems`, 'ass', items);
  } catch {
    await openWithDesktop(dirname(path), variables);
  }
}
