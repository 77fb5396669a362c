import { createRandomId } from '../../foundation/ids';

/** Returns an id for a content block, which has to be unique only within its reply. */
export function newBlockId(): string {
  return `blk-${createRandomId().slice(0, 8)}`;
}
