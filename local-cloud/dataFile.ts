import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { type CloudData, createCloudData } from './accounts';

const SAVE_DELAY_MS = 200;

export interface DataFile {
  data: CloudData;
  /** Call after every change; it writes a little later, and only once for many changes. */
  changed(): void;
  close(): void;
}

/** Without a path everything stays in memory. */
export function openDataFile(path?: string): DataFile {
  const data =
    path && existsSync(path) ? (JSON.parse(readFileSync(path, 'utf8'), revive) as CloudData) : createCloudData();
  let timer: NodeJS.Timeout | undefined;

  function save() {
    clearTimeout(timer);
    timer = undefined;
    if (!path) return;
    mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
    writeFileSync(`${path}.tmp`, JSON.stringify(data, flatten), { mode: 0o600 });
    renameSync(`${path}.tmp`, path);
  }

  return {
    data,
    changed() {
      if (path) timer ??= setTimeout(save, SAVE_DELAY_MS);
    },
    close() {
      if (timer) save();
    },
  };
}

// JSON knows neither maps nor sets.
function flatten(_key: string, value: unknown) {
  if (value instanceof Map) return { $map: [...value] };
  if (value instanceof Set) return { $set: [...value] };
  return value;
}

function revive(_key: string, value: unknown) {
  if (typeof value !== 'object' || value === null) return value;
  if ('$map' in value) return new Map(value.$map as [unknown, unknown][]);
  if ('$set' in value) return new Set(value.$set as unknown[]);
  return value;
}
