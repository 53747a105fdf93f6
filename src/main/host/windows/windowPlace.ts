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

  async setSize(width: number, height: number): Promise<void> {
    await this.#setBounds({ width, height });
  }

  /** Puts the window in the middle of the first screen. */
  async center(): Promise<void> {
    const [{ screenInfos }, { bounds }] = await Promise.all([
      this.#session.send('Emulation.getScreenInfos'),
      this.#session.send('Browser.getWindowBounds', { windowId: this.#windowId }),
    ]);
    const screen = screenInfos.find(({ isPrimary }) => isPrimary) ?? screenInfos[0];
    if (!screen) return;
    const { width = 0, height = 0 } = bounds;
    const { availLeft, availTop, availWidth, availHeight } = screen;
    await this.#setBounds({
      left: Math.round(availLeft + Math.max(0, availWidth - width) / 2),
      top: Math.round(availTop + Math.max(0, availHeight - height) / 2),
    });
  }

  async #setBounds(bounds: Protocol.Browser.Bounds): Promise<void> {
    const windowId = this.#windowId;
    const { bounds: present } = await this.#session.send('Browser.getWindowBounds', { windowId });
    if (present.windowState !== 'normal') {
      const normal = { windowState: 'normal' } as const;
      await this.#session.send('Browser.setWindowBounds', { windowId, bounds: normal });
    }
    await this.#session.send('Browser.setWindowBounds', { windowId, bounds });
  }
}
