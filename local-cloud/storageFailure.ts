import { ApiFailure } from './http';

/** What a request answers when the disk refused something, because it is full for example. Nothing was changed then. */
export function storageFailure(error: unknown): ApiFailure | undefined {
  const isFromDisk = error instanceof Error && ('syscall' in error || error.name === 'SqliteError');
  if (!isFromDisk) return undefined;
  return new ApiFailure(507, 'STORAGE_FAILED', `The local cloud could not save this: ${error.message}`);
}
