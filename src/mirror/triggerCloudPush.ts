import { createCallbackSlot } from '../foundation/callbackSlot';

const slot = createCallbackSlot<[]>();

/** The sync listens here while it runs. */
export const onCloudPushTriggered = slot.install;

/** To be called after each change that was put into the sync log. Without a running sync the change waits there. */
export function triggerCloudPush(): void {
  slot.call();
}
