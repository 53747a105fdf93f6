/** The part of the X client library that the host uses; the library brings no types. */
declare module 'x11' {
  import type { EventEmitter } from 'node:events';

  export type Callback<Value> = (error: Error | null | undefined, value: Value) => unknown;

  export interface XEvent {
    name: string;
    wid: number;
    parent: number;
    atom: number;
    overrideRedirect: boolean;
    width: number;
    height: number;
    /** Of a press, the mouse button. */
    keycode: number;
    rootx: number;
    rooty: number;
    time: number;
    /** Of entering and leaving, 0 unless a grab is the reason. */
    mode: number;
  }

  export interface XColor {
    R: number;
    G: number;
    B: number;
  }

  export interface XClient extends EventEmitter<{ event: [XEvent]; error: [Error]; end: [] }> {
    readonly stream: EventEmitter<{ close: [] }>;
    AllocID(): number;
    CreateWindow(
      id: number,
      parent: number,
      x: number,
      y: number,
      width: number,
      height: number,
      border: number,
      depth: number,
      windowClass: number,
      visual: number,
      values: { eventMask?: number; overrideRedirect?: boolean },
    ): void;
    ChangeWindowAttributes(id: number, values: { eventMask?: number; cursor?: number }): void;
    ConfigureWindow(
      id: number,
      values: { x: number; y: number; width: number; height: number },
    ): void;
    OpenFont(id: number, name: string): void;
    CreateGlyphCursor(
      id: number,
      font: number,
      maskFont: number,
      glyph: number,
      maskGlyph: number,
      color: XColor | undefined,
      background: XColor | undefined,
    ): void;
    UngrabPointer(time: number): void;
    MapWindow(id: number): void;
    UnmapWindow(id: number): void;
    ReparentWindow(id: number, parent: number, x: number, y: number): void;
    GetGeometry(
      id: number,
      callback: Callback<{ xPos: number; yPos: number; width: number; height: number }>,
    ): void;
    QueryTree(id: number, callback: Callback<{ children: number[] }>): void;
    GetProperty(
      remove: 0 | 1,
      id: number,
      property: number,
      type: number,
      offset: number,
      length: number,
      callback: Callback<{ data: Buffer }>,
    ): void;
    ChangeProperty(
      mode: 0 | 1 | 2,
      id: number,
      property: number,
      type: number,
      unit: 8 | 16 | 32,
      data: Buffer,
    ): void;
    InternAtom(onlyIfExists: boolean, name: string, callback: Callback<number>): void;
    SendClientMessage(
      destination: number,
      id: number,
      type: number,
      unit: 8 | 16 | 32,
      data: readonly number[],
    ): void;
  }

  export interface XConnection {
    client: XClient;
    screen: { root: number }[];
  }

  const x11: {
    createClient(
      options: { display: string; disableBigRequests: boolean; shm: boolean },
      callback: (error: Error | undefined, connection: XConnection) => void,
    ): XClient;
    eventMask: Readonly<
      Record<
        | 'Button1Motion'
        | 'ButtonPress'
        | 'LeaveWindow'
        | 'PropertyChange'
        | 'StructureNotify'
        | 'SubstructureNotify',
        number
      >
    >;
    InputOnly: number;
  };
  export default x11;
}
