/**
 * Keys are visible ASCII, and requests can't carry more. What is copied from a page or a mail may have line breaks in it,
 * or characters that nobody sees.
 */
export function readKey(typed: string): string {
  return typed.replace(/[^!-~]/g, '');
}
