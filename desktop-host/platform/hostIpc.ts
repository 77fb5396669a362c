/*
 * Routes the calls of pages to functions registered by channel name. `answer` passes the handler's
 * result or failure back to its caller, while `receive` returns nothing and only logs a failure.
 */
import type { PageCall } from './hostLink';
import type { ChannelCall, ChannelHandler, Ipc } from './platform';

export class HostIpc implements Ipc {
  /**
   * Separate maps: a channel may have one handler and one receiver, and a second of either kind
   * throws.
   */
  readonly #handlers = new Map<string, ChannelHandler>();
  readonly #receivers = new Map<string, ChannelHandler>();

  handle(channel: string, handler: ChannelHandler): void {
    if (this.#handlers.has(channel)) throw new Error(`Channel "${channel}" already has a handler`);
    this.#handlers.set(channel, handler);
  }

  on(channel: string, handler: ChannelHandler): void {
    if (this.#receivers.has(channel)) throw new Error(`Channel "${channel}" already has a receiver`);
    this.#receivers.set(channel, handler);
  }

  /** Calls the handler synchronously, within the event that delivered the call. */
  async answer(sender: ChannelCall, call: PageCall): Promise<unknown> {
    const handler = this.#handlers.get(call.channel);
    if (!handler) throw new Error(`No handler registered for "${call.channel}"`);
    return handler(sender, ...call.args);
  }

  async receive(sender: ChannelCall, call: PageCall): Promise<void> {
    try {
      // A channel without a receiver is ignored. The `await` also catches rejected promises.
      await this.#receivers.get(call.channel)?.(sender, ...call.args);
    } catch (error) {
      console.error(`[platform] The receiver of "${call.channel}" failed:`, error);
    }
  }
}
