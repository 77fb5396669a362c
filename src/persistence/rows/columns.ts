import type { Flag } from '../../../common/bridge/bridgeTypes';

/** Null for a column that is empty or holds no JSON: a damaged column must not hide the rest of its row. */
export function parseJsonColumn(text: string | null | undefined): unknown {
  if (!text) return null;
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

export function parseTextListColumn(text: string | null | undefined): string[] {
  const list = parseJsonColumn(text);
  return Array.isArray(list) ? list.filter((element) => typeof element === 'string') : [];
}

export function toFlag(value: unknown): Flag {
  return value ? 1 : 0;
}

/**
 * The row of a partial change: what is undefined stays as it is in the database, what is null becomes null. Every column
 * that can change has to be named.
 */
export function definedColumns<Changes extends object>(
  row: {
    [Column in keyof Required<Changes>]: Changes[Column] | undefined;
  },
): Changes {
  return Object.fromEntries(Object.entries(row).filter(([, value]) => value !== undefined)) as Changes;
}

/** Maps a field of a partial change, unless the change leaves it out. */
export function whenDefined<Value, Column>(value: Value | undefined, map: (value: Value) => Column) {
  return value === undefined ? undefined : map(value);
}
