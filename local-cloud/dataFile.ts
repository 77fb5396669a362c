import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { errorMessage } from '../common/errorMessage';
import { type Account, type CloudData, createCloudData, type StoredFile } from './accounts';
import { StoredBytes, sweepStoredBytes } from './storedBytes';

const SAVE_DELAY_MS = 200;
const RETRY_DELAY_MS = 2_000;

interface DataFile {
  data: CloudData;
  /** Call after every change; it writes a little later, and only once for many changes. */
  changed(): void;
  close(): void;
}

/** Without a path everything stays in memory. */
export function openDataFile(path?: string): DataFile {
  const filesFolder = `${path}.files`;
  const data = path && existsSync(path) ? readDataFile(path, filesFolder) : createCloudData();
  let timer: NodeJS.Timeout | undefined;

  function save() {
    clearTimeout(timer);
    timer = undefined;
    if (!path) return;
    mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
    // Files first: what the data names must be there.
    for (const { files } of data.accounts) {
      for (const file of files.values()) file.bytes = file.bytes.movedTo(filesFolder);
    }
    writeFileSync(`${path}.tmp`, JSON.stringify(data, flatten), { mode: 0o600, flush: true });
    renameSync(`${path}.tmp`, path);
  }

  /** A full disk doesn't end the cloud, which still has everything in memory. */
  function saveOrRetry() {
    try {
      save();
    } catch (error) {
      console.error(`[local-cloud] Its data could not be saved: ${errorMessage(error)}`);
      timer = setTimeout(saveOrRetry, RETRY_DELAY_MS);
    }
  }

  return {
    data,
    changed() {
      if (path) timer ??= setTimeout(saveOrRetry, SAVE_DELAY_MS);
    },
    close() {
      if (timer) save();
    },
  };
}

function readDataFile(path: string, filesFolder: string): CloudData {
  const data = JSON.parse(readFileSync(path, 'utf8'), (_key, value) => revive(value, filesFolder)) as CloudData;
  data.accounts.forEach(adoptOldFiles);
  sweepStoredBytes(filesFolder, new Set(data.accounts.flatMap(({ files }) => [...files.keys()])));
  return data;
}

// JSON knows neither maps nor sets, and the bytes of files have files of their own.
function flatten(_key: string, value: unknown) {
  if (value instanceof Map) return { $map: [...value] };
  if (value instanceof Set) return { $set: [...value] };
  if (value instanceof StoredBytes) return { $bytes: value.id, size: value.size };
  return value;
}

function revive(value: unknown, folder: string) {
  if (typeof value !== 'object' || value === null) return value;
  if ('$map' in value) return new Map(value.$map as [unknown, unknown][]);
  if ('$set' in value) return new Set(value.$set as unknown[]);
  if ('$bytes' in value && 'size' in value)
    return new StoredBytes(String(value.$bytes), Number(value.size), { folder });
  return value;
}

/** Data files of earlier versions hold the content of files as text, twice for those that were sent in a chat. */
function adoptOldFiles(account: Account): void {
  const files = account.files as Map<string, StoredFile | { fileName: string; mimeType: string; base64: string }>;
  for (const [id, file] of files) {
    if (!('base64' in file)) continue;
    files.delete(id);
    adopt(account, id, file.fileName, file.mimeType, file.base64, account.projectFiles?.has(id) ? null : 'uploaded');
  }
  const attachments = account.attachments as Map<string, (string | OldAttachment)[]>;
  for (const [messageId, sent] of attachments) {
    const ids = sent.map((it) => {
      if (typeof it === 'string') return it;
      const origin = it.origin === 'generated' ? 'generated' : 'uploaded';
      adopt(account, it.id, it.file_name, it.mime_type, it.url.slice(it.url.indexOf(',') + 1), origin);
      return it.id;
    });
    account.attachments.set(messageId, ids);
  }
}

interface OldAttachment {
  id: string;
  file_name: string;
  mime_type: string;
  url: string;
  origin?: string;
}

function adopt(
  account: Account,
  id: string,
  fileName: string,
  mimeType: string,
  base64: string,
  libraryOrigin: StoredFile['libraryOrigin'],
): void {
  const content = Buffer.from(base64, 'base64');
  const bytes = new StoredBytes(id, content.length, { content });
  account.files.set(id, { fileName, mimeType, bytes, createdAt: account.profile.created_at, libraryOrigin });
}
