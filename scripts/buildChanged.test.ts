import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { publish } from './buildChanged.mjs';

test('a new build keeps the files of the previous one, however old, and deletes earlier ones', () => {
  const root = mkdtempSync(join(tmpdir(), 'quorvanel-build-'));
  const [fresh, folder] = [join(root, 'fresh'), join(root, 'pages')];
  function build(name: string, daysAgo: number) {
    mkdirSync(fresh, { recursive: true });
    const time = Date.now() / 1000 - daysAgo * 24 * 60 * 60;
    for (const file of ['index.html', name]) {
      writeFileSync(join(fresh, file), name);
      utimesSync(join(fresh, file), time, time);
    }
    publish(fresh, folder);
    return readdirSync(folder).sort();
  }
  mkdirSync(folder);
  expect(build('a.js', 3)).toEqual(['a.js', 'index.html']);
  expect(build('b.js', 2)).toEqual(['a.js', 'b.js', 'index.html']);
  expect(build('c.js', 0)).toEqual(['b.js', 'c.js', 'index.html']);
  rmSync(root, { recursive: true });
});
