import { fieldsOf, type JsonObject, listOf, parseJson } from '../../../common/jsonObject';

// The cloud's log holds objects and lists as they are, or as JSON texts.

export function serverObject(value: unknown): JsonObject {
  return fieldsOf(decode(value));
}

export function serverList(value: unknown): unknown[] {
  return listOf(decode(value));
}

function decode(value: unknown): unknown {
  return typeof value === 'string' ? parseJson(value) : value;
}
