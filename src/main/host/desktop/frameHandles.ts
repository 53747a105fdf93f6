import x11, { type XEvent } from 'x11';
import type { XDisplay } from './xDisplay.ts';

/** A place in a window, in the display's own pixels. */
export interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** How wide the edge is that a window can be resized by. */
const edge = 5;
const corner = 12;

/** A press becomes a pull when the pointer moves this far. */
const pullDistance = 3;

/** The second press of a double click comes within this time. */
const doubleClickTime = 400;

/** What the window manager calls a move; the numbers below it name the edge that is pulled. */
const move = 8;

const handles = [
  { direction: 0, cursor: 134, place: (_w: number, _h: number) => [0, 0, corner, edge] },
  { direction: 1, cursor: 138, place: (w: number) => [corner, 0, w - 2 * corner, edge] },
  { direction: 2, cursor: 136, place: (w: number) => [w - corner, 0, corner, edge] },
  {
    direction: 3,
    cursor: 96,
    place: (w: number, h: number) => [w - edge, edge, edge, h - 2 * edge],
  },
  {
    direction: 4,
    cursor: 14,
    place: (w: number, h: number) => [w - corner, h - edge, corner, edge],
  },
  {
    direction: 5,
    cursor: 16,
    place: (w: number, h: number) => [corner, h - edge, w - 2 * corner, edge],
  },
  { direction: 6, cursor: 12, place: (_w: number, h: number) => [0, h - edge, corner, edge] },
  { direction: 7, cursor: 70, place: (_w: number, h: number) => [0, edge, edge, h - 2 * edge] },
] as const;

/**
 * What a window without a frame is moved and resized by: transparent windows that lie on its edges
 * and on its title bar. A press there must not reach the browser, which would hold the pointer so
 * fast that the window manager can't take over.
 */
export class FrameHandles {
  readonly #display: XDisplay;
  readonly #window: number;
  readonly #onDoubleClick: () => void;
  readonly #directions = new Map<number, number>();
  readonly #edges: number[] = [];
  readonly #titleBar: number;
  #press: XEvent | undefined;

  constructor(
    display: XDisplay,
    window: number,
    options: { isResizable: boolean; onDoubleClick: () => void },
  ) {
    this.#display = display;
    this.#window = window;
    this.#onDoubleClick = options.onDoubleClick;
    const { client } = display;
    const { Button1Motion, ButtonPress, LeaveWindow } = x11.eventMask;
    const pull = ButtonPress | Button1Motion;
    this.#titleBar = this.#createHandle(move, pull | LeaveWindow);
    if (options.isResizable) {
      const font = client.AllocID();
      client.OpenFont(font, 'cursor');
      const [black, white] = [0, 65_535].map((level) => ({ R: level, G: level, B: level }));
      for (const { direction, cursor: glyph } of handles) {
        const handle = this.#createHandle(direction, pull);
        const cursor = client.AllocID();
        client.CreateGlyphCursor(cursor, font, font, glyph, glyph + 1, black, white);
        client.ChangeWindowAttributes(handle, { cursor });
        this.#edges.push(handle);
      }
    }
    client.on('event', this.#handleEvent);
  }

  dispose(): void {
    this.#display.client.off('event', this.#handleEvent);
  }

  /** Lays the handles along the edges of a window of that size; a maximised one has none. */
  layOut(width: number, height: number, isMaximized: boolean): void {
    const { client } = this.#display;
    for (const [index, handle] of this.#edges.entries()) {
      if (isMaximized) {
        client.UnmapWindow(handle);
        continue;
      }
      const [x = 0, y = 0, w = 1, h = 1] = handles[index]?.place(width, height) ?? [];
      client.ConfigureWindow(handle, { x, y, width: Math.max(1, w), height: Math.max(1, h) });
      client.MapWindow(handle);
    }
  }

  /** The part of the title bar that the pointer is over and that moves the window. */
  setTitleBar(area: Area | undefined): void {
    const { client } = this.#display;
    if (area) {
      client.ConfigureWindow(this.#titleBar, { ...area });
      client.MapWindow(this.#titleBar);
    } else client.UnmapWindow(this.#titleBar);
  }

  #createHandle(direction: number, eventMask: number): number {
    const { client } = this.#display;
    const handle = client.AllocID();
    client.CreateWindow(handle, this.#window, 0, 0, 1, 1, 0, 0, x11.InputOnly, 0, { eventMask });
    this.#directions.set(handle, direction);
    return handle;
  }

  readonly #handleEvent = (event: XEvent): void => {
    const direction = this.#directions.get(event.wid);
    if (direction === undefined) return;
    if (event.name === 'ButtonPress' && event.keycode === 1) this.#handlePress(event, direction);
    else if (event.name === 'MotionNotify' && this.#press) {
      const { rootx, rooty } = this.#press;
      const distance = Math.hypot(event.rootx - rootx, event.rooty - rooty);
      if (distance > pullDistance) this.#startPull(this.#press, direction);
    }
    // Leaving for the window manager's grab is no leaving.
    else if (event.name === 'LeaveNotify' && event.mode === 0) this.setTitleBar(undefined);
  };

  #handlePress(press: XEvent, direction: number): void {
    const isDoubleClick =
      direction === move && press.time - (this.#press?.time ?? 0) < doubleClickTime;
    this.#press = isDoubleClick ? undefined : press;
    if (isDoubleClick) this.#onDoubleClick();
  }

  #startPull({ rootx, rooty }: XEvent, direction: number): void {
    this.#press = undefined;
    const [button, fromApplication] = [1, 1];
    this.#display.client.UngrabPointer(0);
    this.#display.requestFromWindowManager(this.#window, '_NET_WM_MOVERESIZE', [
      rootx,
      rooty,
      direction,
      button,
      fromApplication,
    ]);
  }
}
