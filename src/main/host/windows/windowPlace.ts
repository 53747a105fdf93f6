/*
 * Resizes and centres a browser window through commands of the debugging protocol. Both operations
 * first ask for the screen's free area, then pass the bounds they want to one shared step, which
 * reads the window's present state and sends a change only where one is needed. Nothing is
 * remembered between calls.
 */
import { isDeepStrictEqual } from 'node:util';
import type { Protocol } from 'devtools-protocol';
import type { DebuggingSession } from '../browser/debuggingPipe.ts';

/** Size and place of a window, in the units of its page. */
export class WindowPlace {
  readonly #session: DebuggingSession;
  readonly #windowId: number;

  constructor(session: DebuggingSession, windowId: number) {
    this.#session = session;
    this.#windowId = windowId;
  }

  /** A window never gets larger than the free area of the screen. */
  async setSize(width: number, height: number): Promise<void> {
    // Without a known screen the limits fall back to the requested size, which then goes through
    // uncut.
    const { availWidth = width, availHeight = height } = (await this.#getScreen()) ?? {};
    await this.#setBounds({
      width: Math.min(width, availWidth),
      height: Math.min(height, availHeight),
    });
  }

  /** Puts the window in the middle of the first screen. */
  async center(): Promise<void> {
    const [screen, { bounds }] = await Promise.all([
      this.#getScreen(),
      this.#session.send('Browser.getWindowBounds', { windowId: this.#windowId }),
    ]);
    if (!screen) return;
    const { width = 0, height = 0 } = bounds;
    const { availLeft, availTop, availWidth, availHeight } = screen;
    // With a free width of 1920 from 0, a window 1280 wide gets left = 320. One wider than the
    // area starts at its edge, as the difference is held at 0.
    await this.#setBounds({
      left: Math.round(availLeft + Math.max(0, availWidth - width) / 2),
      top: Math.round(availTop + Math.max(0, availHeight - height) / 2),
    });
  }

  async #getScreen(): Promise<Protocol.Emulation.ScreenInfo | undefined> {
    const { screenInfos } = await this.#session.send('Emulation.getScreenInfos');
    return screenInfos.find(({ isPrimary }) => isPrimary) ?? screenInfos[0];
  }

  async #setBounds(bounds: Protocol.Browser.Bounds): Promise<void> {
    const windowId = this.#windowId;
    const { bounds: present } = await this.#session.send('Browser.getWindowBounds', { windowId });
    // The protocol refuses a size or position together with a minimized, maximized or fullscreen
    // state, so the window becomes normal in a command of its own first.
    if (present.windowState !== 'normal') {
      const normal = { windowState: 'normal' } as const;
      await this.#session.send('Browser.setWindowBounds', { windowId, bounds: normal });
    } else if (isDeepStrictEqual({ ...present, ...bounds }, present)) return;
    await this.#session.send('Browser.setWindowBounds', { windowId, bounds });
  }
}
