import { createRandomId } from '../../foundation/ids';

/** The id of a content block that needs to differ only from the others of its reply. */
export function newBlockId(): string {
  return `blk-${createRandomId().slice(0, 8)}`;
}
