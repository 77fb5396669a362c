import type { Flag } from '../../../common/bridge/bridgeTypes';

/**
 * Returns null if the column is empty or has no valid JSON, so that a damaged column can't hide the rest of its row.
 */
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
 * Returns the columns of a partial change: undefined leaves a column unchanged, null clears it. Every column that can
 * change must be listed, so that none is forgotten.
 */
export function definedColumns<Changes extends object>(
  row: {
    [Column in keyof Required<Changes>]: Changes[Column] | undefined;
  },
): Changes {
  return Object.fromEntries(Object.entries(row).filter(([, value]) => value !== undefined)) as Changes;
}

/** Maps a field of a partial change, or returns undefined if the change doesn't include it. */
export function whenDefined<Value, Column>(value: Value | undefined, map: (value: Value) => Column) {
  return value === undefined ? undefined : map(value);
}
