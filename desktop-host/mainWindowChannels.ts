import type { Answer, Calls } from './bridges/channels';
import { errorMessage } from './errorMessage';
import type { MainWindowLease } from './mainWindowLease';
import type { Ipc } from './platform/platform';
import type { SenderChecks } from './senderChecks';

/** Gets the lease of the caller, to assert again after every wait. */
export type MainWindowHandler<Channel extends keyof Calls> = (
  lease: MainWindowLease,
  ...args: Parameters<Calls[Channel]>
) => Answer<Channel> | Promise<Answer<Channel>>;

/** Adds a channel. */
export type AnswerMainWindow = <Channel extends keyof Calls>(channel: Channel, run: MainWindowHandler<Channel>) => void;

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
        return await run(captureTrustedMainLease(call), ...(args as Parameters<Calls[typeof channel]>));
      } catch (error) {
        return { success: false, error: errorMessage(error) };
      }
    });
  };
}
