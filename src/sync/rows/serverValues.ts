import { fieldsOf, type JsonObject, listOf, parseJson } from '../../../common/jsonObject';

// In the cloud's log, objects and lists may be JSON strings.

export function serverObject(value: unknown): JsonObject {
  return fieldsOf(decode(value));
}

export function serverList(value: unknown): unknown[] {
  return listOf(decode(value));
}

function decode(value: unknown): unknown {
  return typeof value === 'string' ? parseJson(value) : value;
}
