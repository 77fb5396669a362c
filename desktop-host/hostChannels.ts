import type { Answer, Calls, PageMessages } from '../common/bridge/channels';
import type { WindowName } from '../common/bridge/payloads';
import { errorMessage } from '../common/errorMessage';
import type { ChannelCall, Ipc } from './platform/platform';
import type { SenderChecks } from './senderChecks';
import type { HostWindows } from './windows/hostWindows';

/** Who may use a channel: the top frame of these windows, while it shows the app. Refusals begin with `label`. */
interface Access {
  from: readonly WindowName[];
  label: string;
  /** Refusals and errors of the handler are returned as a result. Otherwise they reject the page's call. */
  answersFailures?: true;
}

/** Receives the result of the sender check, then the arguments of the call. */
type Handler<Channel extends keyof Calls, Caller> = (
  caller: Caller,
  ...args: Parameters<Calls[Channel]>
) => Answer<Channel> | Promise<Answer<Channel>>;

type AnswerCaller<Caller> = <Channel extends keyof Calls>(channel: Channel, run: Handler<Channel, Caller>) => void;

export type HostChannels = ReturnType<typeof createHostChannels>;
export type AnswerMainWindow = HostChannels['answerMainWindow'];

/** Creates the functions that add channels. Each requires a check of the sender, so that it can't be forgotten. */
export function createHostChannels(ipc: Ipc, windows: Pick<HostWindows, 'get'>, checks: SenderChecks) {
  function checkAccess(call: ChannelCall, { from, label }: Access): void {
    const allowed = from.map((name) => windows.get(name));
    checks.assertTrustedMainFrameSender(call, allowed, label);
  }

  /** Returns refusals and errors of the handler to the page as a result, instead of rejecting its call. */
  function answerFailures<Caller>(
    check: (call: ChannelCall) => Caller,
    describe: (error: unknown) => string,
  ): AnswerCaller<Caller> {
    return (channel, run) => {
      ipc.handle(channel, async (call, ...args) => {
        try {
          return await run(check(call), ...(args as Parameters<Calls[typeof channel]>));
        } catch (error) {
          return { success: false, error: describe(error) };
        }
      });
    };
  }

  /** Adds a channel with its own check and refusal text. Refusals and errors of the handler reject the page's call. */
  function answerChecked<Channel extends keyof Calls, Caller>(
    channel: Channel,
    check: (call: ChannelCall) => Caller,
    run: Handler<Channel, Caller>,
  ): void {
    ipc.handle(channel, (call, ...args) => run(check(call), ...(args as Parameters<Calls[Channel]>)));
  }

  return {
    answerChecked,

    answer<Channel extends keyof Calls>(
      channel: Channel,
      access: Access,
      run: (...args: Parameters<Calls[Channel]>) => Answer<Channel> | Promise<Answer<Channel>>,
    ): void {
      const check = (call: ChannelCall) => checkAccess(call, access);
      const add: AnswerCaller<void> = access.answersFailures
        ? answerFailures(check, String)
        : (name, handler) => answerChecked(name, check, handler);
      add(channel, (_, ...args) => run(...args));
    },

    /**
     * For the stored session, the local profile and the database. The handler gets the caller's lease, which it must
     * assert again after every wait.
     */
    answerMainWindow: answerFailures(checks.captureTrustedMainLease, errorMessage),

    /**
     * For files and dialogs. The handler gets a lease here, too. Error texts begin with their type, such as
     * "TypeError:".
     */
    answerFileCall: answerFailures(checks.assertMainDocumentSender, String),

    /** Receives one-way messages. Those from other windows are dropped. */
    receive<Message extends keyof PageMessages>(
      message: Message,
      access: Access,
      run: (payload: PageMessages[Message]) => void,
    ): void {
      ipc.on(message, (call, payload) => {
        try {
          checkAccess(call, access);
        } catch {
          return; // one-way messages have no response
        }
        run(payload as PageMessages[Message]);
      });
    },
  };
}
