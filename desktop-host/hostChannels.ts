import type { Answer, Calls, PageMessages } from '../common/bridge/channels';
import type { WindowName } from '../common/bridge/payloads';
import { errorMessage } from '../common/errorMessage';
import type { ChannelCall, Ipc } from './platform/platform';
import type { SenderChecks } from './senderChecks';
import type { HostWindows } from './windows/hostWindows';

/** Who may use a channel: the top frame of these windows while it shows the app. The label begins a refusal. */
interface Access {
  from: readonly WindowName[];
  label: string;
  /** A refusal, and what the handler throws, is answered. Otherwise it rejects the page's call. */
  answersFailures?: true;
}

/** Gets what the check of its caller answers, then the arguments of the call. */
type Handler<Channel extends keyof Calls, Caller> = (
  caller: Caller,
  ...args: Parameters<Calls[Channel]>
) => Answer<Channel> | Promise<Answer<Channel>>;

type AnswerCaller<Caller> = <Channel extends keyof Calls>(channel: Channel, run: Handler<Channel, Caller>) => void;

export type HostChannels = ReturnType<typeof createHostChannels>;
export type AnswerMainWindow = HostChannels['answerMainWindow'];

/** The ways to add a channel. Each of them says who may call, so that none can miss the check of its sender. */
export function createHostChannels(ipc: Ipc, windows: Pick<HostWindows, 'get'>, checks: SenderChecks) {
  function checkAccess(call: ChannelCall, { from, label }: Access): void {
    const allowed = from.map((name) => windows.get(name));
    checks.assertTrustedMainFrameSender(call, allowed, label);
  }

  /** Every refusal, and what a handler throws, becomes an answer. */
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

  /** For a channel whose refusal has a text of its own. A refusal, and what the handler throws, rejects the call. */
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
     * For the stored session, the local profile and the database. The handler gets the lease of the caller, to assert
     * again after every wait.
     */
    answerMainWindow: answerFailures(checks.captureTrustedMainLease, errorMessage),

    /** For files and dialogs, with a lease as well. Here the text of a failure begins with its type. */
    answerFileCall: answerFailures(checks.assertMainDocumentSender, String),

    /** Takes what a page tells without waiting for an answer. What others send is dropped. */
    receive<Message extends keyof PageMessages>(
      message: Message,
      access: Access,
      run: (payload: PageMessages[Message]) => void,
    ): void {
      ipc.on(message, (call, payload) => {
        try {
          checkAccess(call, access);
        } catch {
          return; // nobody waits for the refusal
        }
        run(payload as PageMessages[Message]);
      });
    },
  };
}
