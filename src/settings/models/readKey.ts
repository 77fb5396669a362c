/**
 * Removes everything but visible ASCII, because keys and request headers contain nothing else. A key that was copied
 * from a page or an email may contain line breaks or invisible characters.
 */
export function readKey(typed: string): string {
  return typed.replace(/[^!-~]/g, '');
}
