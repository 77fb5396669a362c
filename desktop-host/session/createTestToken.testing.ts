/** Returns a token like those of the authentication backend, but without a valid signature. */
export function createTestToken(claims: Record<string, unknown>): string {
  return ['{}', JSON.stringify(claims), 'unsigned'].map((part) => Buffer.from(part).toString('base64url')).join('.');
}
