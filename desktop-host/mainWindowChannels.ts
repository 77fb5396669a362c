import { errorMessage } from './errorMessage';
import type { MainWindowLease } from './mainWindowLease';
import type { Ipc } from './platform/platform';
import type { SenderChecks } from './senderChecks';

/** Adds a channel. Its handler gets the lease of the caller, to assert again after every wait. */
export type AnswerMainWindow = (channel: string, run: (lease: MainWindowLease, ...args: unknown[]) => unknown) => void;

/**
 * The way to add the channels of the stored session, the local profile and the database, so that none can miss the
 * check of its sender. What a handler throws, and every refusal, is answered as a failure with its message.
 */
export function createMainWindowChannels(
  ipc: Ipc,
  { captureTrustedMainLease }: Pick<SenderChecks, 'captureTrustedMainLease'>,
): AnswerMainWindow {
  return (channel, run) => {
    ipc.handle(channel, async (call, ...args) => {
      try {
        return await run(captureTrustedMainLease(call), ...args);
      } catch (error) {
        return { success: false, error: errorMessage(error) };
      }
    });
  };
}
