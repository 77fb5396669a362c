import { randomUUID } from 'node:crypto';
import { chmodSync, existsSync, readFileSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { isJsonObject, parseJsonObject } from '../common/jsonObject';
import { withDatabase } from './database/withDatabase';
import { getLegacyDatabasePath } from './profile/profileLocation';
import { replacePrivateFile } from './replacePrivateFile';

/** Distinguishes this installation from the user's others. Only `name` can change. */
export interface InstallationIdentity {
  readonly id: string;
  readonly name: string;
  readonly createdAt: string;
}

const MAX_NAME_LENGTH = 128;

export class InvalidDeviceNameError extends TypeError {
  override name = 'InvalidDeviceNameError';
}

/** Stores the identity in "installation.json". An invalid file is never overwritten, so that it can be repaired. */
export class InstallationIdentityStore {
  private readonly filePath: string;
  private cachedIdentity: InstallationIdentity | null = null;

  constructor(private readonly userDataPath: string) {
    this.filePath = join(userDataPath, 'installation.json');
  }

  getIdentity(): InstallationIdentity {
    this.cachedIdentity ??= existsSync(this.filePath) ? this.readExistingIdentity() : this.createInitialIdentity();
    return this.cachedIdentity;
  }

  /** Throws an `InvalidDeviceNameError` with a message for the user. */
  setName(value: unknown): InstallationIdentity {
    const name = parseDeviceName(value);
    const current = this.getIdentity();
    return name === current.name ? current : this.writeIdentity({ ...current, name });
  }

  private readExistingIdentity(): InstallationIdentity {
    const file = parseJsonObject(readFileSync(this.filePath, 'utf8'));
    const device = file?.version === 1 && isJsonObject(file.device) ? file.device : {};
    const id = normalizeId(device.id);
    const name = normalizeName(device.name);
    const createdAt = normalizeTimestamp(device.createdAt);
    if (!id || !name || !createdAt) throw new Error('installation.json contains an invalid installation record');
    chmodSync(this.filePath, 0o600);
    return { id, name, createdAt };
  }

  private createInitialIdentity(): InstallationIdentity {
    const legacy = readLegacyDeviceSeed(getLegacyDatabasePath(this.userDataPath));
    return this.writeIdentity({
      id: normalizeId(legacy.device_id) ?? randomUUID(),
      name: normalizeName(legacy.device_name) ?? getDefaultDeviceName(hostname()),
      createdAt: normalizeTimestamp(legacy.device_created_at) ?? new Date().toISOString(),
    });
  }

  private writeIdentity(device: InstallationIdentity): InstallationIdentity {
    replacePrivateFile(this.filePath, `${JSON.stringify({ version: 1, device }, null, 2)}\n`);
    this.cachedIdentity = device;
    return device;
  }
}

export function getDefaultDeviceName(host: string, platform: string = process.platform): string {
  const defaults: Record<string, string> = { darwin: 'My Mac', win32: 'My PC', linux: 'My Linux Machine' };
  return normalizeName(host.replace(/\.local$/i, '')) ?? defaults[platform] ?? 'My Device';
}

function parseDeviceName(value: unknown): string {
  const name = typeof value === 'string' ? value.trim() : '';
  if (!name) throw new InvalidDeviceNameError('Device name cannot be empty.');
  if ([...name].length > MAX_NAME_LENGTH) {
    throw new InvalidDeviceNameError(`Device name cannot exceed ${MAX_NAME_LENGTH} characters.`);
  }
  if (/\p{Cc}/u.test(name)) throw new InvalidDeviceNameError('Device name cannot contain control characters.');
  return name;
}

function normalizeName(value: unknown): string | null {
  try {
    return parseDeviceName(value);
  } catch {
    return null;
  }
}

function normalizeId(value: unknown): string | null {
  const id = typeof value === 'string' ? value.trim().toLowerCase() : '';
  return /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/.test(id) ? id : null;
}

function normalizeTimestamp(value: unknown): string | null {
  const text = typeof value === 'string' ? value.trim() : '';
  const time = Date.parse(text);
  return Number.isFinite(time) && new Date(time).toISOString() === text ? text : null;
}

/** Older versions stored the identity in their database. Missing or invalid values are replaced by new ones. */
function readLegacyDeviceSeed(databasePath: string): Record<string, unknown> {
  try {
    return withDatabase(databasePath, { readonly: true }, (db) => {
      const rows = db
        .prepare<[], { key: string; value: string }>(
          "SELECT key, value FROM app_settings WHERE key IN ('device_id', 'device_name', 'device_created_at')",
        )
        .all();
      return Object.fromEntries(rows.map(({ key, value }) => [key, parseText(value)]));
    });
  } catch {
    return {};
  }
}

function parseText(json: string): unknown {
  try {
    return JSON.parse(json);
  } catch {
    return undefined;
  }
}
