/*
 * Turns the parsed arguments of a tool call into a shell command, labelled rows, or a sign to show
 * the raw text. The shell form is tried first, then the rows for the `type` field, then those for
 * the category; if no row results, the form is raw. The row builders return empty lists for
 * missing values, so their results can be spread together without checks.
 */
import { t } from '../../../i18n/translate';

interface ToolInputRow {
  label: string;
  value: string;
  /** Uses the monospace font. */
  mono: boolean;
}

type ToolInputPresentation =
  | { type: 'shell'; command: string; cwd: string | null; timeoutMs: number | null }
  | { type: 'rows'; rows: ToolInputRow[] }
  | { type: 'raw' };

const GENERIC_ROW_LIMIT = 6;
/** In code points. */
const GENERIC_VALUE_LIMIT = 120;

type Values = Record<string, unknown>;

/**
 * Returns the most readable form of a tool call's arguments. `value` is the parsed JSON, or undefined if it was
 * invalid.
 */
export function describeToolInput(category: string, value: unknown): ToolInputPresentation {
  // Valid JSON can also be a number or null, and `typeof null` is 'object', so both tests are
  // needed. The search row is built with `queryRow`, because `query` would drop an empty text.
  if (typeof value !== 'object' || value === null) {
    return category === 'web_search' ? { type: 'rows', rows: [queryRow('')] } : { type: 'raw' };
  }
  const values = value as Values;
  if (category === 'shell') {
    const command = pick(values, 'command', 'cmd', 'script');
    const timeoutMs = typeof values.timeout_ms === 'number' ? values.timeout_ms : null;
    // Without a command, a shell call goes on to the rows. Its category has none, so only a known
    // `type` then avoids the raw form.
    if (command) return { type: 'shell', command, cwd: pick(values, 'cwd', 'path'), timeoutMs };
  }
  // `??` moves on only for null, which means an unlisted `type`. A listed one with no usable
  // fields gives an empty list and ends as raw, without trying the category.
  const rows = rowsByType(values) ?? rowsByCategory(category, values);
  return rows.length > 0 ? { type: 'rows', rows } : { type: 'raw' };
}

function rowsByType(values: Values): ToolInputRow[] | null {
  const path = () => row(t('tool_input.path'), pick(values, 'path', 'file_path', 'filename'));
  switch (values.type) {
    case 'copy_path':
    case 'move_path':
      return [
        ...row(t('tool_input.from'), pick(values, 'from_path')),
        ...row(t('tool_input.to'), pick(values, 'to_path')),
      ];
    case 'search_files':
    case 'find_paths':
      return [...query(values), ...row(t('tool_input.scope'), pick(values, 'path'))];
    case 'read_file': {
      const { start_line: start, end_line: end } = values;
      // Both ends must be numbers: 10 and 20 give '10-20', while a start alone gives no row.
      const lines = typeof start === 'number' && typeof end === 'number' ? `${start}-${end}` : null;
      return [...path(), ...row(t('tool_input.lines'), lines)];
    }
    case 'replace_in_file': {
      const edit = pick(values, 'old_text') && t('tool_input.in_place');
      return [...row(t('tool_input.path'), pick(values, 'path')), ...row(t('tool_input.replace'), edit, false)];
    }
    case 'write_file':
    case 'create_directory':
    case 'delete_path':
    case 'stat_path':
      return path();
    default:
      return null;
  }
}

function rowsByCategory(category: string, values: Values): ToolInputRow[] {
  switch (category) {
    case 'file_read':
    case 'file_write':
    case 'file_edit':
      return row(t('tool_input.path'), pick(values, 'path', 'file_path', 'filename'));
    case 'web_search':
      return query(values);
    case 'mcp':
      // The limit is applied after empty values are dropped, so they don't use up places.
      return Object.entries(values)
        .flatMap(([name, value]) => row(name, shortText(value), typeof value !== 'string'))
        .slice(0, GENERIC_ROW_LIMIT);
    default:
      return [];
  }
}

function query(values: Values): ToolInputRow[] {
  const text = pick(values, 'query', 'q', 'search');
  return text ? [queryRow(text)] : [];
}

function queryRow(value: string): ToolInputRow {
  return { label: t('tool_input.query'), value, mono: false };
}

/** Returns an empty list without a value. */
function row(label: string, value: string | null, mono = true): ToolInputRow[] {
  return value ? [{ label, value, mono }] : [];
}

/**
 * The order of the names is their priority, and blank strings are skipped: `{ cmd: ' ', script:
 * 'ls ' }` gives 'ls' for a command.
 */
function pick(values: Values, ...names: string[]): string | null {
  for (const name of names) {
    const value = values[name];
    if (typeof value === 'string' && value.trim()) return value.trim();
  }
  return null;
}

/**
 * A null or empty result makes `row` drop the entry. 0 and false survive, because they become the
 * non-empty texts '0' and 'false'.
 */
function shortText(value: unknown): string | null {
  if (value === null || value === undefined) return null;
  if (Array.isArray(value)) return value.length > 0 ? `[${value.length}]` : null;
  if (typeof value === 'object') return '{…}';
  if (typeof value !== 'string') return String(value);
  // Splits by code point, so the cut can't separate the two halves of a surrogate pair.
  const characters = Array.from(value.trim());
  if (characters.length <= GENERIC_VALUE_LIMIT) return characters.join('');
  return `${characters.slice(0, GENERIC_VALUE_LIMIT).join('')}…`;
}
