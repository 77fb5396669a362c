import { createTaskChain } from './createTaskChain';

/**
 * Runs a task after all those before it. Whatever writes conversations or messages passes here, so that neither a pull
 * nor another write falls into the middle of it. A task must not wait for a later one.
 */
export const serializeCloudEntityMutation = createTaskChain();
