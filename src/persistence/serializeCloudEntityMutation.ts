import { withTimeLimit } from '../foundation/async/withTimeLimit';
import { createTaskChain, shareTurns, type TaskChain } from './createTaskChain';

/** Far longer than any task takes, even on a busy machine. */
const TASK_LIMIT_MS = 60_000;

const takeTurn = createTaskChain();

/**
 * Mutex: runs a task after all those before it. Whatever writes conversations or messages passes here, so that neither
 * a pull nor another write falls into the middle of it. A task must not wait for a later one. One that hangs holds up
 * the others only for a while.
 */
export const serializeCloudEntityMutation: TaskChain = (task) =>
  takeTurn(() => withTimeLimit(task(), TASK_LIMIT_MS, '[db-sync] The database does not answer.'));

/**
 * The same for what the user writes. What changes together is handed to the host together: a question would otherwise wait
 * for the answer about its new conversation, and that for the page, which is busy showing both.
 */
export const serializeLocalChange: TaskChain = shareTurns(serializeCloudEntityMutation);
