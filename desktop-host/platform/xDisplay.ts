import x11, { type ShapeExtension, type XClient, type XEvent } from 'x11';

const ATOMS = [
  '_NET_ACTIVE_WINDOW',
  '_NET_WM_PID',
  '_NET_WM_STATE',
  '_NET_WM_STATE_MAXIMIZED_HORZ',
  '_NET_WM_STATE_MAXIMIZED_VERT',
  '_NET_WORKAREA',
  'WM_WINDOW_ROLE',
] as const;
const SHAPE_SET = 0;
const SHAPE_BOUNDING = 0;

/** The atoms asked for above, and those that every X client knows. */
type AtomName = (typeof ATOMS)[number] | 'ATOM' | 'WINDOW' | 'WM_NORMAL_HINTS' | 'WM_SIZE_HINTS';

/** A connection to the X server, in words instead of opcodes. Requests on a window that has gone do nothing. */
export class XDisplay {
  private constructor(
    private readonly client: XClient,
    private readonly shape: ShapeExtension,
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
    const [shape] = await Promise.all([
      reply<ShapeExtension>((done) => client.require('shape', done)),
      ...ATOMS.map((atom) => reply<number>((done) => client.InternAtom(false, atom, done))),
    ]);
    const root = screen[0]?.root;
    if (root === undefined) throw new Error(`Display ${name} has no screen`);
    return new XDisplay(client, shape, root);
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

  setProperty(window: number, name: AtomName, type: AtomName, values: number[]): void {
    this.client.ChangeProperty(0, window, this.atom(name), this.atom(type), 32, values);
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

  /** A window without any area is invisible, also when no compositor runs. */
  setArea(window: number, area: 'whole' | 'none'): void {
    if (area === 'none') this.shape.Rectangles(SHAPE_SET, SHAPE_BOUNDING, window, 0, 0, []);
    else this.shape.Mask(SHAPE_SET, SHAPE_BOUNDING, window, 0, 0, 0);
  }

  activate(window: number): void {
    const fromUserAction = 2;
    this.#tellManager({
      name: 'ClientMessage',
      format: 32,
      wid: window,
      message_type: this.atom('_NET_ACTIVE_WINDOW'),
      data: [fromUserAction, 0, 0],
    });
  }

  close(): void {
    this.client.terminate();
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
