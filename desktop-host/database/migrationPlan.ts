import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';

export interface MigrationPlanEntry {
  version: number;
  file: string;
  path: string;
}

/**
 * Returns the migrations of a folder in ascending order. Throws if they don't start at version 1 or if one is missing.
 */
export function loadMigrationPlan(migrationsDir: string): MigrationPlanEntry[] {
  console.log(`[DatabaseService] Looking for migrations in: ${migrationsDir}`);
  if (!existsSync(migrationsDir)) {
    throw new Error(`[DatabaseService] Migrations directory not found at: ${migrationsDir}`);
  }
  const files = readdirSync(migrationsDir)
    .filter((name) => name.endsWith('.sql'))
    .sort();
  if (files.length === 0) throw new Error('[DatabaseService] No migration SQL files were found');

  const fileByVersion = new Map<number, string>();
  for (const file of files) {
    const version = readVersion(file);
    const earlier = fileByVersion.get(version);
    if (earlier) throw new Error(`[DatabaseService] Duplicate migration version ${version}: ${earlier}, ${file}`);
    fileByVersion.set(version, file);
  }

  // All versions have three digits, so the files are already in the right order.
  const plan = [...fileByVersion].map(([version, file]) => ({ version, file, path: join(migrationsDir, file) }));
  for (const [index, { version, file }] of plan.entries()) {
    if (version === index + 1) continue;
    const [expected, found] = [index + 1, version].map((number) => String(number).padStart(3, '0'));
    throw new Error(
      `[DatabaseService] Migration sequence is not contiguous: expected ${expected}, found ${found} (${file})`,
    );
  }
  console.log(`[DatabaseService] Validated ${plan.length} migration file(s): ${files.join(', ')}`);
  return plan;
}

function readVersion(file: string): number {
  if (!/^[0-9]{3}_[a-z0-9][a-z0-9_-]*\.sql$/.test(file)) {
    throw new Error(`[DatabaseService] Invalid migration filename: ${file}. Expected NNN_lowercase_description.sql`);
  }
  const version = Number(file.slice(0, 3));
  if (version === 0) throw new Error(`[DatabaseService] Migration versions must start at 001: ${file}`);
  return version;
}
