import { withTimeLimit } from '../foundation/async/withTimeLimit';
import { createTaskChain, shareTurns, type TaskChain } from './createTaskChain';
import { callTogether } from './dbChannel';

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
 * Uses the same mutex for the user's changes, but stores those that are made together in one transaction, such as a new
 * conversation and its first question.
 */
export const serializeLocalChange: TaskChain = shareTurns(serializeCloudEntityMutation, callTogether);
