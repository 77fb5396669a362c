import { setTimeout } from 'node:timers/promises';
import type { XEvent } from 'x11';
import { reply, type XDisplay } from '../xDisplay';

const MODIFIERS = { 'Alt+Space': 8, 'Ctrl+Alt+Space': 12 };
const CAPS_LOCK = 2;
const NUM_LOCK = 16;
/** A grab works only with exactly its modifiers, which include the lock keys. */
const LOCK_STATES = [0, CAPS_LOCK, NUM_LOCK, CAPS_LOCK | NUM_LOCK];
const SPACE = 0x20;
/**
 * Timeout for holding back keys, which then arrive late in any program. If it were shorter, they could reach the wrong
 * window.
 */
const HOLD_LIMIT_MS = 2_000;
const HOLD_STEP_MS = 100;

interface Grab {
  keycode: number;
  modifiers: number;
  run(): unknown;
}

/** Global shortcuts: keys that reach the app even if another window has the focus. */
export class KeyGrabs {
  #grabs: Grab[] = [];
  #isDown = false;

  constructor(private readonly display: XDisplay) {
    display.onEvent((event) => this.#handleEvent(event));
  }

  /** Resolves to false if another program has the keys. */
  async grab(keys: keyof typeof MODIFIERS, run: () => unknown): Promise<boolean> {
    const { client, root } = this.display;
    const grab = { keycode: await this.display.keycodeOf(SPACE), modifiers: MODIFIERS[keys], run };
    // Asynchronous grabs: otherwise, the server would hold back all following keys until this process responds.
    const grabs = LOCK_STATES.map((locks) =>
      reply<void>((done) => client.GrabKey(root, 0, grab.modifiers | locks, grab.keycode, 1, 1, done)),
    );
    const outcomes = await Promise.allSettled(grabs);
    const isOurs = outcomes.every(({ status }) => status === 'fulfilled');
    if (isOurs) this.#grabs.push(grab);
    else this.#ungrab(grab);
    return isOurs;
  }

  release(): void {
    for (const grab of this.#grabs.splice(0)) this.#ungrab(grab);
  }

  #ungrab({ keycode, modifiers }: Grab): void {
    const { client, root } = this.display;
    for (const locks of LOCK_STATES) client.UngrabKey(root, keycode, modifiers | locks);
  }

  /** Runs the action of a shortcut. Keys that are typed in the meantime are held back for the window that it opens. */
  async holdDuring(run: () => unknown): Promise<void> {
    const { client, root } = this.display;
    // The server now holds back all keys until `UngrabKeyboard`.
    client.GrabKeyboard(root, 0, 0, 1, 0, () => {});
    try {
      await this.#hold(Promise.resolve(run()));
    } catch (error) {
      console.error('[platform] The action of a shortcut failed:', error);
    } finally {
      client.UngrabKeyboard(0);
    }
  }

  async #handleEvent({ name, wid, keycode }: XEvent): Promise<void> {
    const { root } = this.display;
    // A key that is held down sends its event repeatedly.
    if (name !== 'KeyPress' || wid !== root || this.#isDown) return;
    const grab = this.#grabs.find((one) => one.keycode === keycode);
    if (!grab) return;
    this.#isDown = true;
    await this.holdDuring(grab.run);
    while (await this.#isPressed(keycode)) await setTimeout(HOLD_STEP_MS);
    this.#isDown = false;
  }

  /**
   * Waits for the action, with a timeout. The timeout is longer on a busy machine, because each step also waits until
   * the X server responds.
   */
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

  async #isPressed(keycode: number): Promise<boolean> {
    const keys = await reply<Buffer>((done) => this.display.client.QueryKeymap(done));
    return ((keys[keycode >> 3] ?? 0) & (1 << (keycode & 7))) !== 0;
  }
}
