import { dbService } from '../persistence/dbService';

let authorization: { accountId: string; isGranted: Promise<boolean> } | null = null;

/**
 * Whether the open local profile belongs to the account. A page belongs to one account: once that one has been granted
 * access, another is refused without asking.
 */
export async function authorizeLocalProfileAccess(accountId: string): Promise<boolean> {
  if (!dbService.isAvailable) return true;
  const id = accountId.trim();
  if (!id) return false;
  authorization ??= { accountId: id, isGranted: dbService.localProfile.authorizeAccount(id) };
  if (authorization.accountId !== id) return false;

  const request = authorization;
  const isGranted = await request.isGranted.catch((error: unknown) => {
    forget(request);
    throw error;
  });
  if (!isGranted) forget(request);
  return isGranted;
}

function forget(request: typeof authorization): void {
  if (authorization === request) authorization = null;
}

/**
 * Whose changes go to the cloud; null without an open profile. The profile outlives the session by a moment at sign-out,
 * and what is written then must reach the same account later.
 */
export function localProfileOwner(): string | null {
  return authorization?.accountId ?? null;
}
