import type { XDisplay } from './xDisplay.ts';

export interface XWindowState {
  isFocused: boolean;
  isMaximized: boolean;
  isMinimized: boolean;
}

/** A window as the display and its window manager see it. It is hidden until `show`. */
export class XWindow {
  onStateChange: (() => void) | undefined;
  readonly #display: XDisplay;
  readonly #id: number;
  readonly #hasFrame: boolean;
  #isManaged = false;
  #isVisible = false;
  #state: XWindowState = { isFocused: false, isMaximized: false, isMinimized: false };

  constructor(display: XDisplay, id: number, options: { frame: boolean }) {
    this.#display = display;
    this.#id = id;
    this.#hasFrame = options.frame;
  }

  get id(): number {
    return this.#id;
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
      client.UnmapWindow(this.#id);
      client.ReparentWindow(this.#id, root, xPos, yPos);
      // The window manager reads this once, when the window appears.
      if (!this.#hasFrame) this.#display.setProperty(this.#id, '_MOTIF_WM_HINTS', [2, 0, 0, 0, 0]);
      this.#isManaged = true;
    }
    client.MapWindow(this.#id);
    this.#isVisible = true;
    if (this.#state.isMaximized) this.setMaximized(true);
    this.activate();
  }

  hide(): void {
    if (this.#isManaged) this.#display.client.UnmapWindow(this.#id);
    this.#isVisible = false;
  }

  /** Brings the window to the front and gives it the keyboard. */
  activate(): void {
    const fromPager = 2;
    this.#display.askWindowManager(this.#id, '_NET_ACTIVE_WINDOW', [fromPager, 0, 0]);
  }

  minimize(): void {
    const iconic = 3;
    this.#display.askWindowManager(this.#id, 'WM_CHANGE_STATE', [iconic]);
  }

  setMaximized(isMaximized: boolean): void {
    const { atoms } = this.#display;
    if (!this.#isVisible) this.#state = { ...this.#state, isMaximized };
    else {
      this.#display.askWindowManager(this.#id, '_NET_WM_STATE', [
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
    const data = await this.#display.getProperty(this.#id, '_NET_WM_STATE');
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

  #change(change: Partial<XWindowState>): void {
    this.#state = { ...this.#state, ...change };
    this.onStateChange?.();
  }

  #getPlace(): Promise<{ xPos: number; yPos: number }> {
    return new Promise((resolve, reject) => {
      this.#display.client.GetGeometry(this.#id, (error, place) => {
        if (error) reject(error);
        else resolve(place);
        return true;
      });
    });
  }
}
