import x11, { type XClient, type XEvent } from 'x11';
import type { IconPixels } from './decodeIcon';
import type { Rectangle } from './platform';

const STATE_NAMES = [
  '_NET_WM_STATE_FULLSCREEN',
  '_NET_WM_STATE_HIDDEN',
  '_NET_WM_STATE_MAXIMIZED_HORZ',
  '_NET_WM_STATE_MAXIMIZED_VERT',
] as const;
const ATOMS = [
  ...STATE_NAMES,
  '_NET_ACTIVE_WINDOW',
  '_NET_WM_ICON',
  '_NET_WM_PID',
  '_NET_WM_STATE',
  '_NET_WORKAREA',
  'WM_CHANGE_STATE',
  'WM_WINDOW_ROLE',
] as const;

export type StateName = (typeof STATE_NAMES)[number];

/** The atoms asked for above, and those that every X client knows. */
type AtomName = (typeof ATOMS)[number] | 'ATOM' | 'CARDINAL' | 'WM_NORMAL_HINTS' | 'WM_SIZE_HINTS';

/** A connection to the X server, in words instead of opcodes. Requests on a window that has gone do nothing. */
export class XDisplay {
  private constructor(
    private readonly client: XClient,
    readonly root: number,
  ) {}

  static async connect(): Promise<XDisplay> {
    const name = process.env.DISPLAY;
    if (!name) throw new Error('There is no display to show windows on');
    const display = await reply<{ client: XClient; screen: { root: number }[] }>((done) =>
      x11.createClient({ display: name }, done),
    );
    const { client, screen } = display;
    // Every window can go away while a request for it is under way.
    client.on('error', () => {});
    await Promise.all(ATOMS.map((atom) => reply<number>((done) => client.InternAtom(false, atom, done))));
    const root = screen[0]?.root;
    if (root === undefined) throw new Error(`Display ${name} has no screen`);
    return new XDisplay(client, root);
  }

  onEvent(listener: (event: XEvent) => void): void {
    this.client.on('event', listener);
  }

  /** Reports changes of a window's place and properties; of the root window, also of its children. */
  watch(window: number): void {
    const { StructureNotify, SubstructureNotify, PropertyChange } = x11.eventMask;
    const structure = window === this.root ? SubstructureNotify : 0;
    this.client.ChangeWindowAttributes(window, { eventMask: StructureNotify | structure | PropertyChange });
  }

  /** Reports nothing more of a window. */
  ignore(window: number): void {
    this.client.ChangeWindowAttributes(window, { eventMask: 0 });
  }

  atom(name: AtomName): number {
    return this.client.atoms[name] as number;
  }

  /** Empty when the window has no such property, or is no more. */
  async property(window: number, name: AtomName): Promise<Buffer> {
    const answer = reply<{ data: Buffer }>((done) =>
      this.client.GetProperty(0, window, this.atom(name), 0, 0, 1024, done),
    );
    return answer.then(
      ({ data }) => data,
      () => Buffer.alloc(0),
    );
  }

  /** Where the window is on the screen, without the frame around it. */
  async area(window: number): Promise<Rectangle | null> {
    const place = reply<{ destX: number; destY: number }>((done) =>
      this.client.TranslateCoordinates(window, this.root, 0, 0, done),
    );
    const size = reply<{ width: number; height: number }>((done) => this.client.GetGeometry(window, done));
    return Promise.all([place, size]).then(
      ([{ destX: x, destY: y }, { width, height }]) => ({ x, y, width, height }),
      () => null,
    );
  }

  async states(window: number): Promise<StateName[]> {
    const value = await this.property(window, '_NET_WM_STATE');
    const atoms = new Set<number>();
    for (let offset = 0; offset + 4 <= value.length; offset += 4) atoms.add(value.readUInt32LE(offset));
    return STATE_NAMES.filter((name) => atoms.has(this.atom(name)));
  }

  /** For a window that is not on the screen. */
  setStates(window: number, states: StateName[]): void {
    this.#setProperty(
      window,
      '_NET_WM_STATE',
      'ATOM',
      states.map((name) => this.atom(name)),
    );
  }

  changeStates(window: number, action: 'add' | 'remove', states: StateName[]): void {
    const fromUserAction = 2;
    // One message carries two states at most.
    for (let index = 0; index < states.length; index += 2) {
      const [first = 0, second = 0] = states.slice(index, index + 2).map((name) => this.atom(name));
      this.#message(window, '_NET_WM_STATE', [action === 'add' ? 1 : 0, first, second, fromUserAction]);
    }
  }

  setIcon(window: number, icon: IconPixels): void {
    this.#setProperty(window, '_NET_WM_ICON', 'CARDINAL', icon);
  }

  async iconWidth(window: number): Promise<number> {
    const value = await this.property(window, '_NET_WM_ICON');
    return value.length >= 4 ? value.readUInt32LE(0) : 0;
  }

  minimize(window: number): void {
    const iconicState = 3;
    this.#message(window, 'WM_CHANGE_STATE', [iconicState]);
  }

  map(window: number): void {
    this.client.MapWindow(window);
  }

  /** Takes a window off the screen and out of the window manager's hands. */
  withdraw(window: number): void {
    this.client.UnmapWindow(window);
    this.#tellManager({ name: 'UnmapNotify', event: this.root, wid: window, fromConfigure: false });
  }

  /** An unmanaged window gets no frame, no place in the task bar and no focus. The manager looks at it when it is mapped. */
  setManaged(window: number, isManaged: boolean): void {
    this.client.ChangeWindowAttributes(window, { overrideRedirect: !isManaged });
  }

  configure(window: number, area: Partial<Rectangle>): void {
    const given = Object.entries(area).filter(([, value]) => value !== undefined);
    if (given.length > 0) this.client.ConfigureWindow(window, Object.fromEntries(given));
  }

  /** What the window manager respects when it places a window and when the user resizes it. */
  setSizeHints(window: number, hints: { isPlaced: boolean; minWidth: number; minHeight: number }): void {
    const userPosition = 1;
    const programPosition = 4;
    const minSize = 16;
    const gravity = 512;
    // The position is the one of the page, not of the frame around it.
    const staticGravity = 10;
    const flags = minSize | gravity | (hints.isPlaced ? userPosition | programPosition : 0);
    const values = Array<number>(18).fill(0);
    values[0] = flags;
    values[5] = Math.round(hints.minWidth);
    values[6] = Math.round(hints.minHeight);
    values[17] = staticGravity;
    this.#setProperty(window, 'WM_NORMAL_HINTS', 'WM_SIZE_HINTS', values);
  }

  activate(window: number): void {
    const fromUserAction = 2;
    this.#message(window, '_NET_ACTIVE_WINDOW', [fromUserAction]);
  }

  close(): void {
    this.client.terminate();
  }

  #setProperty(window: number, name: AtomName, type: AtomName, values: number[]): void {
    this.client.ChangeProperty(0, window, this.atom(name), this.atom(type), 32, values);
  }

  #message(window: number, type: AtomName, data: number[]): void {
    this.#tellManager({ name: 'ClientMessage', format: 32, wid: window, message_type: this.atom(type), data });
  }

  #tellManager(event: object): void {
    const { SubstructureNotify, SubstructureRedirect } = x11.eventMask;
    this.client.SendEvent(this.root, false, SubstructureNotify | SubstructureRedirect, event);
  }
}

function reply<Value>(request: (done: (error: Error | null, value: Value) => void) => void): Promise<Value> {
  return new Promise((resolve, reject) => {
    request((error, value) => (error ? reject(error) : resolve(value)));
  });
}
