/** A token as the authentication backend makes it, but signed by nobody. */
export function createTestToken(claims: Record<string, unknown>): string {
  return ['{}', JSON.stringify(claims), 'unsigned'].map((part) => Buffer.from(part).toString('base64url')).join('.');
}
