// The part of the X11 client that the window platform uses.
declare module 'x11' {
  export type Reply<Value> = (error: Error | null, value: Value) => void;

  export interface XEvent {
    name: string;
    wid: number;
    overrideRedirect: boolean;
    atom: number;
    x: number;
  }

  export interface XClient {
    atoms: Record<string, number>;
    on(name: 'event', listener: (event: XEvent) => void): void;
    on(name: 'error', listener: (error: Error) => void): void;
    terminate(): void;

    /** A new id for a window or another resource. */
    AllocID(): number;
    CreateWindow(
      id: number,
      parent: number,
      x: number,
      y: number,
      width: number,
      height: number,
      borderWidth: number,
      depth: number,
      windowClass: number,
      visual: number,
      values: object,
    ): void;
    InternAtom(onlyIfExists: boolean, name: string, reply: Reply<number>): void;
    ChangeWindowAttributes(window: number, values: { eventMask?: number; overrideRedirect?: boolean }): void;
    ConfigureWindow(window: number, values: { x?: number; y?: number; width?: number; height?: number }): void;
    MapWindow(window: number): void;
    UnmapWindow(window: number): void;
    ChangeProperty(mode: 0, window: number, name: number, type: number, format: 8 | 32, data: number[] | Buffer): void;
    GetProperty(
      remove: 0,
      window: number,
      name: number,
      type: 0,
      offset: number,
      length: number,
      reply: Reply<{ data: Buffer }>,
    ): void;
    GetGeometry(window: number, reply: Reply<{ width: number; height: number }>): void;
    TranslateCoordinates(
      from: number,
      to: number,
      x: number,
      y: number,
      reply: Reply<{ destX: number; destY: number }>,
    ): void;
    SendEvent(destination: number, propagate: boolean, eventMask: number, event: object): void;
  }

  const x11: {
    eventMask: Record<'StructureNotify' | 'SubstructureNotify' | 'SubstructureRedirect' | 'PropertyChange', number>;
    createClient(options: { display: string }, reply: Reply<{ client: XClient; screen: { root: number }[] }>): void;
  };
  export default x11;
}
