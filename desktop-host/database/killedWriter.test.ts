/*
 * Starts a writing process several times on the same file, kills it, and compares the file with
 * the lines that the process has printed. The writer is bundled first, because it is TypeScript
 * and Node gets it through standard input. Each round continues with the file that the last kill
 * left behind.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { build } from 'esbuild';
import { expect, test } from 'vitest';
import { createTestFolder, expectIndexInStep, openTestProfile, RESOURCES } from './openTestProfile.testing';

const KILLS = 8;

test('a process killed while writing loses no write that it has reported, and leaves a valid file', async () => {
  const bundle = await build({
    entryPoints: [join(RESOURCES, 'killedWriter.testing.ts')],
    write: false,
    bundle: true,
    platform: 'node',
    format: 'esm',
    packages: 'external',
  });
  const path = join(createTestFolder(), 'quorvanel.db');

  for (let round = 0; round < KILLS; round++) {
    // The dash makes Node read the program from standard input. The round number becomes part of
    // the message ids, so rounds don't collide.
    const writer = spawn(process.execPath, ['--input-type=module', '-', RESOURCES, path, String(round)], {
      stdio: ['pipe', 'pipe', 'inherit'],
    });
    writer.stdin.end(bundle.outputFiles[0]?.text);
    // Waits for the first report, so that even the round without a delay has a write to check.
    await once(writer.stdout, 'readable');
    // At a different moment in each round.
    setTimeout(() => writer.kill('SIGKILL'), round * 17);
    // Drops what follows the last line break: nothing, or a line cut off by the kill.
    const told = (await text(writer.stdout)).split('\n').slice(0, -1);
    expect(told.length).toBeGreaterThan(0);

    const { db, messages, service } = openTestProfile(path);
    for (const line of told) {
      const [change, id = ''] = line.split(' ');
      const message = messages.getById(id);
      if (change === 'created') expect(message, line).not.toBeNull();
      if (change === 'edited') expect(message?.content, line).toBe(`edited ${id}`);
      if (change === 'deleted') expect(message?.deleted_at, line).not.toBeNull();
    }
    const stored = db.prepare('SELECT id FROM messages ORDER BY id').pluck().all();
    const queued = db.prepare('SELECT DISTINCT row_id FROM sync_log ORDER BY row_id').pluck().all();
    // A message and its entry in the queue must be stored together or not at all, even for a last
    // write that was never reported.
    expect(queued).toEqual(stored);
    expect(db.pragma('integrity_check', { simple: true })).toBe('ok');
    expectIndexInStep(db);
    service.close();
  }
});
