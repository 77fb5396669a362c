import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { secretTool } from './secretTool.mjs';

test("an unlucky call to KDE's wallet is repeated, and any other error is reported", async () => {
  const folder = mkdtempSync(join(tmpdir(), 'quorvanel-secret-tool-'));
  onTestFinished(() => {
    vi.unstubAllEnvs();
    rmSync(folder, { recursive: true });
  });
  const answers = `
    echo >> ${folder}/calls
    case $(wc -l < ${folder}/calls) in
      1) echo 'label = Test'; echo 'secret-tool: Received invalid secret from the secret storage' >&2 ;;
      2) echo 'secret-tool: Client public key size is invalid' >&2; exit 1 ;;
      3) echo 'secret = key' ;;
      *) echo 'secret-tool: No such service' >&2; exit 1 ;;
    esac`;
  writeFileSync(join(folder, 'secret-tool'), `#!/bin/sh\n${answers}\n`, { mode: 0o700 });
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
  const search = () => secretTool(['search', 'name', 'test'], { timeoutMs: 10_000 });
  expect(await search()).toBe('secret = key');
  await expect(search()).rejects.toThrow('No such service');
});
