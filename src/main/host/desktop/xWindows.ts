import x11 from 'x11';
import type { Icon } from './applicationIcon.ts';
import type { XDisplay } from './xDisplay.ts';
import { XWindow } from './xWindow.ts';

/**
 * Finds the browser's windows on the display. Chromium shows every window as soon as it has made
 * it; so that none flashes up blank, each is moved into a parent that is never shown before that.
 */
export class XWindows {
  readonly #display: XDisplay;
  readonly #windowClass: string;
  readonly #marks: readonly string[];
  readonly #icon: Promise<Uint32Array>;
  readonly #hiddenParent: number;
  readonly #expected = new Map<string, (id: number) => void>();
  readonly #windows = new Map<number, XWindow>();

  constructor(
    display: XDisplay,
    options: {
      /** What the desktop knows the application's windows by. */
      windowClass: string;
      /** Texts that the browser's names for its windows contain, and no other program's. */
      marks: readonly string[];
      icons: Promise<Icon[]>;
    },
  ) {
    this.#display = display;
    this.#windowClass = options.windowClass;
    this.#marks = options.marks;
    this.#icon = options.icons.then((icons) =>
      Uint32Array.from(icons.flatMap(({ width, height, pixels }) => [width, height, ...pixels])),
    );
    const { client, root } = display;
    this.#hiddenParent = client.AllocID();
    client.CreateWindow(this.#hiddenParent, root, 0, 0, 1, 1, 0, 0, 0, 0, {
      overrideRedirect: true,
    });
    const { PropertyChange, SubstructureNotify } = x11.eventMask;
    client.on('event', (event) => {
      if (event.name === 'CreateNotify' && event.parent === root && !event.overrideRedirect) {
        client.ChangeWindowAttributes(event.wid, { eventMask: PropertyChange });
        void this.#inspect(event.wid);
      } else if (event.name === 'PropertyNotify') this.#follow(event.wid, event.atom);
      else if (event.name === 'ConfigureNotify') {
        this.#windows.get(event.wid)?.handleSize(event.width, event.height);
      }
    });
    client.ChangeWindowAttributes(root, { eventMask: PropertyChange | SubstructureNotify });
    void this.#findExisting(root, 2);
  }

  /**
   * The browser may have been faster than this process. The window manager then has put its window
   * into a frame, one level below.
   */
  async #findExisting(parent: number, levels: number): Promise<void> {
    for (const id of await this.#display.getChildren(parent)) {
      this.#display.client.ChangeWindowAttributes(id, { eventMask: x11.eventMask.PropertyChange });
      void this.#inspect(id);
      if (levels > 1) void this.#findExisting(id, levels - 1);
    }
  }

  /** The browser's window of that name, as soon as it exists. */
  async find(name: string): Promise<XWindow> {
    const id = await new Promise<number>((resolve) => this.#expected.set(name, resolve));
    const window = new XWindow(this.#display, id, this.#windowClass);
    this.#windows.set(id, window);
    void this.#keepIcon(id);
    return window;
  }

  /** The window has closed. */
  forget(window: XWindow): void {
    this.#windows.delete(window.id);
    window.dispose();
  }

  #follow(id: number, property: number): void {
    const { atoms, root } = this.#display;
    if (property === atoms.WM_CLASS) void this.#inspect(id);
    else if (property === atoms._NET_WM_ICON) void this.#keepIcon(id);
    else if (property === atoms._NET_WM_STATE) void this.#windows.get(id)?.refreshState();
    else if (property === atoms._NET_ACTIVE_WINDOW && id === root) void this.#findFocus();
  }

  async #inspect(id: number): Promise<void> {
    if (this.#windows.has(id)) return;
    const windowClass = (await this.#display.getProperty(id, 'WM_CLASS')).toString();
    if (!this.#marks.some((mark) => windowClass.includes(mark))) return;
    this.#display.client.ReparentWindow(id, this.#hiddenParent, 0, 0);
    for (const [name, resolve] of this.#expected) {
      if (!windowClass.includes(`${name}\0`)) continue;
      this.#expected.delete(name);
      resolve(id);
    }
  }

  /** The browser puts its own icon back whenever a page loads. */
  async #keepIcon(id: number): Promise<void> {
    const icon = await this.#icon;
    if (icon.length === 0 || !this.#windows.has(id)) return;
    const start = await this.#display.getProperty(id, '_NET_WM_ICON');
    const isOurs =
      start.length > 0 && start.equals(Buffer.from(icon.buffer).subarray(0, start.length));
    if (!isOurs) this.#display.setNumbers(id, '_NET_WM_ICON', 'CARDINAL', icon);
  }

  async #findFocus(): Promise<void> {
    const data = await this.#display.getProperty(this.#display.root, '_NET_ACTIVE_WINDOW');
    const active = data.length >= 4 ? data.readUInt32LE(0) : 0;
    for (const [id, window] of this.#windows) window.setFocused(id === active);
  }
}
