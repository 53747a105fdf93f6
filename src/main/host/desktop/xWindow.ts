import type { XDisplay } from './xDisplay.ts';

export interface XWindowState {
  isFocused: boolean;
  isMaximized: boolean;
  isMinimized: boolean;
}

export interface XWindowAppearance {
  frame?: boolean | undefined;
  resizable?: boolean | undefined;
  minimizable?: boolean | undefined;
  maximizable?: boolean | undefined;
  parent?: XWindow | undefined;
}

/** A window as the display and its window manager see it. It is hidden until `show`. */
export class XWindow {
  readonly id: number;
  /** The window manager learns this when the window first appears. */
  appearance: XWindowAppearance = {};
  onStateChange: (() => void) | undefined;
  readonly #display: XDisplay;
  readonly #windowClass: string;
  #isManaged = false;
  #isVisible = false;
  #state: XWindowState = { isFocused: false, isMaximized: false, isMinimized: false };

  constructor(display: XDisplay, id: number, windowClass: string) {
    this.#display = display;
    this.id = id;
    this.#windowClass = windowClass;
  }

  get isVisible(): boolean {
    return this.#isVisible;
  }

  get state(): Readonly<XWindowState> {
    return this.#state;
  }

  async show(): Promise<void> {
    const { client, root } = this.#display;
    if (!this.#isManaged) {
      // Up to now the window lay in a parent that is never shown, at its place on the screen.
      const { xPos, yPos } = await this.#getPlace();
      client.UnmapWindow(this.id);
      client.ReparentWindow(this.id, root, xPos, yPos);
      this.#describe();
      this.#isManaged = true;
    }
    client.MapWindow(this.id);
    this.#isVisible = true;
    if (this.#state.isMaximized) this.setMaximized(true);
    this.activate();
  }

  hide(): void {
    if (this.#isManaged) this.#display.client.UnmapWindow(this.id);
    this.#isVisible = false;
  }

  /** Brings the window to the front and gives it the keyboard. */
  activate(): void {
    const fromPager = 2;
    this.#display.askWindowManager(this.id, '_NET_ACTIVE_WINDOW', [fromPager, 0, 0]);
  }

  minimize(): void {
    const iconic = 3;
    this.#display.askWindowManager(this.id, 'WM_CHANGE_STATE', [iconic]);
  }

  setMaximized(isMaximized: boolean): void {
    const { atoms } = this.#display;
    if (!this.#isVisible) this.#state = { ...this.#state, isMaximized };
    else {
      this.#display.askWindowManager(this.id, '_NET_WM_STATE', [
        isMaximized ? 1 : 0,
        atoms._NET_WM_STATE_MAXIMIZED_HORZ,
        atoms._NET_WM_STATE_MAXIMIZED_VERT,
      ]);
    }
  }

  /** Reads the window's state again, after the window manager changed it. */
  async refreshState(): Promise<void> {
    if (!this.#isVisible) return;
    const { atoms } = this.#display;
    const data = await this.#display.getProperty(this.id, '_NET_WM_STATE');
    const states = new Set<number>();
    for (let offset = 0; offset + 4 <= data.length; offset += 4)
      states.add(data.readUInt32LE(offset));
    this.#change({
      isMinimized: states.has(atoms._NET_WM_STATE_HIDDEN),
      isMaximized:
        states.has(atoms._NET_WM_STATE_MAXIMIZED_HORZ) &&
        states.has(atoms._NET_WM_STATE_MAXIMIZED_VERT),
    });
  }

  setFocused(isFocused: boolean): void {
    this.#change({ isFocused });
  }

  #describe(): void {
    const { frame, resizable, minimizable, maximizable, parent } = this.appearance;
    const isWanted = (wish: boolean | undefined, bit: number) => (wish === false ? 0 : bit);
    const functions =
      isWanted(resizable, 2) | 4 | isWanted(minimizable, 8) | isWanted(maximizable, 16) | 32;
    const [areFunctionsGiven, areDecorationsGiven] = [1, 2];
    this.#display.setNumbers(this.id, '_MOTIF_WM_HINTS', '_MOTIF_WM_HINTS', [
      areFunctionsGiven | areDecorationsGiven,
      functions,
      isWanted(frame, 1),
      0,
      0,
    ]);
    this.#display.setText(this.id, 'WM_CLASS', `${this.#windowClass}\0${this.#windowClass}\0`);
    if (parent) this.#display.setNumbers(this.id, 'WM_TRANSIENT_FOR', 'WINDOW', [parent.id]);
  }

  #change(change: Partial<XWindowState>): void {
    this.#state = { ...this.#state, ...change };
    this.onStateChange?.();
  }

  #getPlace(): Promise<{ xPos: number; yPos: number }> {
    return new Promise((resolve, reject) => {
      this.#display.client.GetGeometry(this.id, (error, place) => {
        if (error) reject(error);
        else resolve(place);
        return true;
      });
    });
  }
}
