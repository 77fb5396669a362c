import { fieldsOf } from '../../foundation/jsonObject';

/** An object that may arrive as JSON text; anything else counts as an empty one. */
export function objectOf(value: unknown): Record<string, unknown> {
  return fieldsOf(decode(value));
}

/** The same for a list. */
export function listOf(value: unknown): unknown[] {
  const decoded = decode(value);
  return Array.isArray(decoded) ? decoded : [];
}

function decode(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  try {
    return JSON.parse(value);
  } catch {
    return null;
  }
}
