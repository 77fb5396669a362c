// What a provider sends can be anything. These read it without trusting its shape.

export function listOf(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

/** Empty for anything but a text. */
export function textOf(value: unknown): string {
  return typeof value === 'string' ? value : '';
}

/** 0 for anything but a number. */
export function countOf(value: unknown): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : 0;
}

/** The fields of a JSON object; null for a text that is no JSON or another JSON value. */
export function parseFields(json: string): Record<string, unknown> | null {
  try {
    const value: unknown = JSON.parse(json);
    return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : null;
  } catch {
    return null;
  }
}
