import { withTimeLimit } from '../foundation/async/withTimeLimit';
import { createTaskChain, shareTurns, type TaskChain } from './createTaskChain';

/** Far longer than any task takes, even on a busy machine. */
const TASK_LIMIT_MS = 60_000;

const takeTurn = createTaskChain();

/**
 * Mutex for all writes of conversations and messages, so that no pull or other write runs in between. A task must not
 * wait for a later one. If a task hangs, it rejects after a minute and the next one starts.
 */
export const serializeCloudEntityMutation: TaskChain = (task) =>
  takeTurn(() => withTimeLimit(task(), TASK_LIMIT_MS, '[db-sync] The database does not answer.'));

/**
 * Uses the same mutex for the user's changes, but sends those that are made together to the host at once. Otherwise a
 * question would wait until its new conversation is stored, while the page is busy rendering both.
 */
export const serializeLocalChange: TaskChain = shareTurns(serializeCloudEntityMutation);
