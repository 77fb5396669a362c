import { ApiFailure } from './http';

/**
 * Returns the response for a request that the disk has refused, for example because it is full. Nothing was changed
 * then.
 */
export function storageFailure(error: unknown): ApiFailure | undefined {
  const isFromDisk = error instanceof Error && ('syscall' in error || error.name === 'SqliteError');
  if (!isFromDisk) return undefined;
  return new ApiFailure(507, 'STORAGE_FAILED', `The local cloud could not save this: ${error.message}`);
}
