import { setTimeout } from 'node:timers/promises';
import type { XEvent } from 'x11';
import { reply, type XDisplay } from '../xDisplay';

const ALT = 8;
const CAPS_LOCK = 2;
const NUM_LOCK = 16;
/** A grab counts for exactly its modifiers, and the lock keys are among them. */
const LOCK_STATES = [0, CAPS_LOCK, NUM_LOCK, CAPS_LOCK | NUM_LOCK];
const SPACE = 0x20;
const ASYNC_KEYBOARD = 3;
/** What is typed meanwhile arrives late, in any program. Sooner, it could arrive in the wrong window. */
const HOLD_LIMIT_MS = 2_000;
const HOLD_STEP_MS = 100;

/** Keys that reach the app whatever window has the focus. */
export class KeyGrabs {
  readonly #actions = new Map<number, () => unknown>();
  #lastRelease = 0;

  constructor(private readonly display: XDisplay) {
    display.onEvent((event) => this.#handleEvent(event));
  }

  /** Answers false when another program has the key. */
  async grabAltSpace(run: () => unknown): Promise<boolean> {
    const { client, root } = this.display;
    const keycode = await this.#keycodeOf(SPACE);
    const grabs = LOCK_STATES.map((locks) =>
      reply<void>((done) => client.GrabKey(root, 0, ALT | locks, keycode, 1, 0, done)),
    );
    const outcomes = await Promise.allSettled(grabs);
    if (outcomes.some(({ status }) => status === 'rejected')) {
      this.#release(keycode);
      return false;
    }
    this.#actions.set(keycode, run);
    return true;
  }

  releaseAll(): void {
    for (const keycode of this.#actions.keys()) this.#release(keycode);
    this.#actions.clear();
  }

  #release(keycode: number): void {
    const { client, root } = this.display;
    for (const locks of LOCK_STATES) client.UngrabKey(root, keycode, ALT | locks);
  }

  async #handleEvent({ name, wid, keycode, time }: XEvent): Promise<void> {
    if (wid !== this.display.root) return;
    if (name === 'KeyRelease') this.#lastRelease = time;
    if (name !== 'KeyPress') return;
    // From here on the server keeps all keys, until it is told to go on.
    try {
      // A key that is held down is "released" and pressed again in the same moment.
      const action = time === this.#lastRelease ? undefined : this.#actions.get(keycode);
      await this.#hold(Promise.resolve(action?.()));
    } catch (error) {
      console.error('[platform] The action of a shortcut failed:', error);
    } finally {
      this.display.client.AllowEvents(ASYNC_KEYBOARD, 0);
    }
  }

  /** Longer on a busy machine, where the display is slow to answer and the window manager slow to pass on the focus. */
  async #hold(action: Promise<unknown>): Promise<void> {
    let isRunning = true;
    const end = action.finally(() => {
      isRunning = false;
    });
    for (let heldMs = 0; isRunning && heldMs < HOLD_LIMIT_MS; heldMs += HOLD_STEP_MS) {
      await Promise.race([end, setTimeout(HOLD_STEP_MS)]);
      if (isRunning) await Promise.race([end, this.display.pointer()]);
    }
  }

  async #keycodeOf(symbol: number): Promise<number> {
    const { client, min_keycode: first, max_keycode: last } = this.display.server;
    const symbols = await reply<number[][]>((done) => client.GetKeyboardMapping(first, last - first + 1, done));
    return first + symbols.findIndex((list) => list.includes(symbol));
  }
}
