import { isJsonObject } from '../../../common/jsonObject';
import { isImSequence } from './imSequences';

/** Returns the value unchanged, or throws an `ImWireProtocolError`. Nothing is repaired or dropped. */
export type Rule<Value> = (value: unknown, path: string) => Value;
export type ValueOf<R> = R extends Rule<infer Value> ? Value : never;

/** Thrown if a response of the messaging API breaks a rule. Its message is "<path>: <reason>". */
export class ImWireProtocolError extends Error {
  override readonly name = 'ImWireProtocolError';

  constructor(
    readonly path: string,
    reason: string,
  ) {
    super(`${path}: ${reason}`);
  }
}

export function refuse(path: string, reason: string): never {
  throw new ImWireProtocolError(path, reason);
}

/** Returns a rule for a single value, which has to pass the test. */
export function rule<Value>(reason: string, test: (value: unknown) => boolean): Rule<Value> {
  return (value, path) => (test(value) ? (value as Value) : refuse(path, reason));
}

/** Adds another test to a rule. */
export function and<Value>(first: Rule<Value>, reason: string, test: (value: Value) => boolean): Rule<Value> {
  return (value, path) => {
    const checked = first(value, path);
    return test(checked) ? checked : refuse(path, reason);
  };
}

type Fields = Record<string, Rule<unknown>>;
type Optional = { isOptional: true };
type RecordOf<F extends Fields> = {
  [Name in keyof F as F[Name] extends Optional ? never : Name]: ValueOf<F[Name]>;
} & { [Name in keyof F as F[Name] extends Optional ? Name : never]?: ValueOf<F[Name]> };

/** Marks a property that may be missing. It may be null only if its own rule allows that. */
export function optional<Value>(inner: Rule<Value>): Rule<Value> & Optional {
  return Object.assign((value: unknown, path: string) => inner(value, path), { isOptional: true as const });
}

/** Checks the properties in the given order. Other properties are allowed. */
export function record<F extends Fields>(fields: F): Rule<RecordOf<F>> {
  return (value, path) => {
    const object = jsonObject(value, path);
    for (const [name, check] of Object.entries(fields)) {
      if (object[name] === undefined && 'isOptional' in check) continue;
      check(object[name], `${path}.${name}`);
    }
    return value as RecordOf<F>;
  };
}

/** Like `record`, but refuses other properties. */
export function closedRecord<F extends Fields>(fields: F): Rule<RecordOf<F>> {
  const check = record(fields);
  const names = Object.keys(fields);
  return (value, path) => {
    refuseUnknown(jsonObject(value, path), names, path);
    return check(value, path);
  };
}

export function refuseUnknown(value: Record<string, unknown>, known: readonly string[], path: string): void {
  const unknown = Object.keys(value).find((name) => !known.includes(name));
  if (unknown !== undefined) refuse(`${path}.${unknown}`, 'unexpected property');
}

export const jsonObject = rule<Record<string, unknown>>('expected object', isJsonObject);

export function list<Item>(item: Rule<Item>, max = Number.POSITIVE_INFINITY, wrongCount = '', min = 0): Rule<Item[]> {
  return (value, path) => {
    if (!Array.isArray(value)) refuse(path, 'expected array');
    if (value.length < min || value.length > max) refuse(path, wrongCount);
    for (const [index, entry] of value.entries()) item(entry, `${path}[${index}]`);
    return value as Item[];
  };
}

/** Refuses duplicate keys, with the path of the second item or of the whole list. */
export function distinct<Item>(
  items: Rule<Item[]>,
  reason: string,
  keyOf: (item: Item) => unknown = (item) => item,
  place: 'item' | 'list' = 'item',
): Rule<Item[]> {
  return (value, path) => {
    const checked = items(value, path);
    const keys = checked.map(keyOf);
    const twice = keys.findIndex((key, index) => keys.indexOf(key) < index);
    if (twice !== -1) refuse(place === 'item' ? `${path}[${twice}]` : path, reason);
    return checked;
  };
}

export function oneOf<const Value extends string>(values: readonly Value[], reason: string): Rule<Value> {
  return rule(reason, (value) => values.includes(value as Value));
}

export function exactly<const Value extends string | number | boolean>(expected: Value, reason: string): Rule<Value> {
  return rule(reason, (value) => value === expected);
}

export function nullable<Value>(inner: Rule<Value>): Rule<Value | null> {
  return (value, path) => (value === null ? null : inner(value, path));
}

export const text = rule<string>('expected string', (value) => typeof value === 'string');
export const nonEmptyText = rule<string>(
  'expected non-empty string',
  (value) => typeof value === 'string' && value !== '',
);
export const boolean = rule<boolean>('expected boolean', (value) => typeof value === 'boolean');

export const countCodePoints = (value: string) => [...value].length;
/** Returns false for a much longer text without counting it, which would take many times its memory. */
export const hasAtMost = (max: number, value: string) => value.length <= 2 * max && countCodePoints(value) <= max;
export const shortId = and(nonEmptyText, 'id exceeds 64 code points', (value) => countCodePoints(value) <= 64);
export const agentId = and(nonEmptyText, 'invalid opaque Agent id', (value) => /^[A-Za-z0-9_:.-]{1,64}$/.test(value));
export const textOfLength = (min: number, max: number) =>
  and(text, `expected ${min}-${max} code points`, (value) => {
    const length = countCodePoints(value);
    return length >= min && length <= max;
  });
export const withinBytes = (inner: Rule<string>, max: number) =>
  and(inner, `UTF-8 value exceeds ${max} bytes`, (value) => new TextEncoder().encode(value).length <= max);
export const matching = (pattern: RegExp, reason: string) => and(text, reason, (value) => pattern.test(value));

export const modelProvider = matching(/^[a-z][a-z0-9_-]{0,63}$/, 'invalid model provider');
export const modelId = matching(/^[A-Za-z0-9][A-Za-z0-9._:/-]{0,127}$/, 'invalid model id');
export const sha256 = matching(/^[0-9a-f]{64}$/, 'expected lowercase SHA-256');

export const safeInteger = rule<number>('expected safe integer', Number.isSafeInteger);
export const nonNegativeInteger = rule<number>(
  'expected non-negative integer',
  (value) => Number.isSafeInteger(value) && (value as number) >= 0,
);
export const integerFrom = (min: number, max: number) =>
  rule<number>(
    `expected integer from ${min} to ${max}`,
    (value) => Number.isSafeInteger(value) && (value as number) >= min && (value as number) <= max,
  );

/** Sequence numbers are sent as decimal strings, because they can exceed the range of JSON numbers. */
export const sequence: Rule<string> = (value, path) => {
  if (typeof value !== 'string') return refuse(path, 'IM sequences must be decimal strings');
  return isImSequence(value) ? value : refuse(path, 'invalid or out-of-range IM sequence');
};
export const positiveSequence = and(sequence, 'expected positive IM sequence', (value) => value !== '0');

const TIMESTAMP = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}(?:\.\d+)?(?:Z|[+-]\d{2}:\d{2})$/;
export const timestamp = rule<string>(
  'expected RFC 3339 date-time',
  (value) => typeof value === 'string' && TIMESTAMP.test(value) && !Number.isNaN(Date.parse(value)),
);

const MAX_JSON_DEPTH = 16;

export function jsonValue(value: unknown, path: string, depth = 0): unknown {
  if (depth > MAX_JSON_DEPTH) refuse(path, 'JSON nesting is too deep');
  if (typeof value === 'number' && !Number.isFinite(value)) refuse(path, 'invalid JSON number');
  if (Array.isArray(value)) {
    for (const [index, entry] of value.entries()) jsonValue(entry, `${path}[${index}]`, depth + 1);
  } else if (isJsonObject(value)) {
    for (const [name, entry] of Object.entries(value)) jsonValue(entry, `${path}.${name}`, depth + 1);
  } else if (value !== null && !['string', 'boolean', 'number'].includes(typeof value)) {
    refuse(path, 'expected JSON value');
  }
  return value;
}

const SEQUENCE_NAME = /_seq$|^(aggregate_version|revision|membership_revision|message_count|unread_count)$/;

/** For payloads of unknown types: requires that every property named like a sequence number is one. */
export function sweepSequences(value: unknown, path: string): void {
  if (Array.isArray(value)) {
    for (const [index, entry] of value.entries()) sweepSequences(entry, `${path}[${index}]`);
  } else if (isJsonObject(value)) {
    for (const [name, entry] of Object.entries(value)) {
      if (SEQUENCE_NAME.test(name)) sequence(entry, `${path}.${name}`);
      sweepSequences(entry, `${path}.${name}`);
    }
  }
}
