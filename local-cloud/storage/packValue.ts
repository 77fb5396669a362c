// JSON has no maps and sets, so they are stored as objects with the key "$map" or "$set". If a user's own key begins
// with "$", it gets another "$".

export function packValue(value: unknown): string {
  return JSON.stringify(pack(value));
}

export function unpackValue(text: string): unknown {
  try {
    return unpack(JSON.parse(text));
  } catch (error) {
    // SQLite has no checksums, so the middle of a long text can be damaged without an error.
    throw Object.assign(new Error('A stored record is damaged', { cause: error }), { code: 'SQLITE_CORRUPT' });
  }
}

function pack(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(pack);
  if (value instanceof Map) return { $map: Array.from(value, pack) };
  if (value instanceof Set) return { $set: Array.from(value, pack) };
  return changeKeys(value, (key) => (key.startsWith('$') ? `$${key}` : key), pack);
}

function unpack(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(unpack);
  if ('$map' in value) return new Map(unpack(value.$map) as [unknown, unknown][]);
  if ('$set' in value) return new Set(unpack(value.$set) as unknown[]);
  return changeKeys(value, (key) => (key.startsWith('$$') ? key.slice(1) : key), unpack);
}

function changeKeys(value: object, keyOf: (key: string) => string, change: (value: unknown) => unknown): object {
  return Object.fromEntries(Object.entries(value).map(([key, inner]) => [keyOf(key), change(inner)]));
}
