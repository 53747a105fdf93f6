import x11 from 'x11';
import type { XDisplay } from './xDisplay.ts';
import { XWindow } from './xWindow.ts';

/**
 * Finds the browser's windows on the display. Chromium shows every window as soon as it has made
 * it; so that none flashes up blank, each is moved into a parent that is never shown before that.
 */
export class XWindows {
  readonly #display: XDisplay;
  /** Part of the class names of all our windows, and of no other. */
  readonly #mark: string;
  readonly #hiddenParent: number;
  readonly #expected = new Map<string, (id: number) => void>();
  readonly #windows = new Map<number, XWindow>();

  constructor(display: XDisplay, mark: string) {
    this.#display = display;
    this.#mark = mark;
    const { client, root } = display;
    this.#hiddenParent = client.AllocID();
    client.CreateWindow(this.#hiddenParent, root, 0, 0, 1, 1, 0, 0, 0, 0, {
      overrideRedirect: true,
    });
    const { PropertyChange, SubstructureNotify } = x11.eventMask;
    display.onEvent((event) => {
      if (event.name === 'CreateNotify' && event.parent === root && !event.overrideRedirect) {
        client.ChangeWindowAttributes(event.wid, { eventMask: PropertyChange });
        void this.#inspect(event.wid);
      } else if (event.name === 'PropertyNotify') this.#follow(event.wid, event.atom);
      else if (event.name === 'DestroyNotify') this.#windows.delete(event.wid);
    });
    client.ChangeWindowAttributes(root, { eventMask: PropertyChange | SubstructureNotify });
  }

  /** The window whose class names it, as soon as it exists. */
  async find(name: string, options: { frame: boolean }): Promise<XWindow> {
    const id = await new Promise<number>((resolve) => this.#expected.set(name, resolve));
    const window = new XWindow(this.#display, id, options);
    this.#windows.set(id, window);
    return window;
  }

  #follow(id: number, property: number): void {
    const { atoms, root } = this.#display;
    if (property === atoms.WM_CLASS) void this.#inspect(id);
    else if (property === atoms._NET_WM_STATE) void this.#windows.get(id)?.refreshState();
    else if (property === atoms._NET_ACTIVE_WINDOW && id === root) void this.#findFocus();
  }

  async #inspect(id: number): Promise<void> {
    const windowClass = (await this.#display.getProperty(id, 'WM_CLASS')).toString();
    const start = windowClass.indexOf(this.#mark);
    if (start < 0 || this.#windows.has(id)) return;
    this.#display.client.ReparentWindow(id, this.#hiddenParent, 0, 0);
    const name = windowClass.slice(start).split('\0', 1)[0] ?? '';
    this.#expected.get(name)?.(id);
    this.#expected.delete(name);
  }

  async #findFocus(): Promise<void> {
    const data = await this.#display.getProperty(this.#display.root, '_NET_ACTIVE_WINDOW');
    const active = data.length >= 4 ? data.readUInt32LE(0) : 0;
    for (const [id, window] of this.#windows) window.setFocused(id === active);
  }
}
