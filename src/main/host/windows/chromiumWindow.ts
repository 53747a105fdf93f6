import type { DebuggingSession } from '../browser/debuggingPipe.ts';
import type { SchemeInterception } from '../browser/schemeInterception.ts';
import type { XWindow } from '../desktop/xWindow.ts';
import type { HostWindow, HostWindowEvents, HostWindowOptions, Unsubscribe } from '../hostTypes.ts';
import { WindowMessages } from './windowMessages.ts';

/** What a window uses of the browser and of the storage partition that it belongs to. */
export interface WindowSurroundings {
  id: number;
  session: DebuggingSession;
  browser: DebuggingSession;
  targetId: string;
  xWindow: XWindow;
  interception: SchemeInterception;
}

type Listeners = { [Name in keyof HostWindowEvents]: Set<HostWindowEvents[Name]> };

/** A window of the application: a page of the browser in a window without address bar. */
export class ChromiumWindow implements HostWindow {
  readonly id: number;
  readonly messages: WindowMessages;
  readonly #surroundings: WindowSurroundings;
  readonly #listeners: Listeners = {
    readyToShow: new Set(),
    focus: new Set(),
    blur: new Set(),
    maximize: new Set(),
    unmaximize: new Set(),
    close: new Set(),
    closed: new Set(),
    navigate: new Set(),
    openWindow: new Set(),
    crashed: new Set(),
  };
  #windowId = 0;
  #url = '';
  #isDestroyed = false;
  #hasDrawn = false;
  #state: XWindow['state'];

  constructor(surroundings: WindowSurroundings) {
    this.id = surroundings.id;
    this.#surroundings = surroundings;
    this.#state = surroundings.xWindow.state;
    this.messages = new WindowMessages(surroundings.session, {
      mainFrame: surroundings.targetId,
      isApplicationOrigin: (origin) => surroundings.interception.isApplicationOrigin(origin),
      describeCaller: () => ({
        sender: this,
        url: surroundings.interception.toApplicationUrl(this.#url),
      }),
    });
  }

  get isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  /** Prepares the window for its first page. */
  async init({ width, height, startScript }: HostWindowOptions): Promise<void> {
    const { browser, session, targetId, xWindow } = this.#surroundings;
    session.on('Page.frameNavigated', ({ frame }) => {
      if (!frame.parentId) this.#url = frame.url + (frame.urlFragment ?? '');
    });
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId === targetId) this.#url = url;
    });
    session.on('Page.lifecycleEvent', ({ frameId, name }) => {
      if (frameId !== targetId || name !== 'firstPaint' || this.#hasDrawn || !this.#url) return;
      this.#hasDrawn = true;
      this.#emit('readyToShow');
    });
    xWindow.onStateChange = () => this.#followState();
    const [{ windowId }] = await Promise.all([
      browser.send('Browser.getWindowForTarget', { targetId }),
      session.send('Page.enable'),
      session.send('Page.setLifecycleEventsEnabled', { enabled: true }),
      startScript === undefined ? undefined : this.messages.connect(startScript),
    ]);
    this.#windowId = windowId;
    await this.setSize(width, height);
  }

  async loadUrl(url: string): Promise<void> {
    const { errorText } = await this.#surroundings.session.send('Page.navigate', {
      url: this.#surroundings.interception.toBrowserUrl(url),
    });
    if (errorText) throw new Error(`${errorText} (${url})`);
  }

  async reload(): Promise<void> {
    await this.#surroundings.session.send('Page.reload');
  }

  async show(): Promise<void> {
    await this.#surroundings.xWindow.show();
  }

  async hide(): Promise<void> {
    this.#surroundings.xWindow.hide();
  }

  async focus(): Promise<void> {
    this.#surroundings.xWindow.activate();
  }

  async minimize(): Promise<void> {
    this.#surroundings.xWindow.minimize();
  }

  async maximize(): Promise<void> {
    this.#surroundings.xWindow.setMaximized(true);
  }

  async unmaximize(): Promise<void> {
    this.#surroundings.xWindow.setMaximized(false);
  }

  async restore(): Promise<void> {
    this.#surroundings.xWindow.activate();
  }

  async isMinimized(): Promise<boolean> {
    return this.#surroundings.xWindow.state.isMinimized;
  }

  async isMaximized(): Promise<boolean> {
    return this.#surroundings.xWindow.state.isMaximized;
  }

  isVisible(): boolean {
    return this.#surroundings.xWindow.isVisible;
  }

  isFocused(): boolean {
    return this.#surroundings.xWindow.state.isFocused;
  }

  async setSize(width: number, height: number): Promise<void> {
    await this.#setBounds({ width, height });
  }

  async center(): Promise<void> {
    const { result } = await this.#surroundings.session.send('Runtime.evaluate', {
      expression: '[screen.availLeft, screen.availTop, screen.availWidth, screen.availHeight]',
      returnByValue: true,
    });
    const [screenLeft = 0, screenTop = 0, screenWidth = 0, screenHeight = 0]: number[] =
      result.value;
    const { bounds } = await this.#surroundings.browser.send('Browser.getWindowBounds', {
      windowId: this.#windowId,
    });
    const { width = 0, height = 0 } = bounds;
    await this.#setBounds({
      left: Math.round(screenLeft + Math.max(0, screenWidth - width) / 2),
      top: Math.round(screenTop + Math.max(0, screenHeight - height) / 2),
    });
  }

  async setTitle(title: string): Promise<void> {
    await this.#surroundings.session.send('Runtime.evaluate', {
      expression: `document.title = ${JSON.stringify(title)}`,
    });
  }

  async clearHistory(): Promise<void> {
    await this.#surroundings.session.send('Page.resetNavigationHistory');
  }

  async close(): Promise<void> {
    await this.destroy();
  }

  async destroy(): Promise<void> {
    const { browser, targetId } = this.#surroundings;
    if (!this.#isDestroyed) await browser.send('Target.closeTarget', { targetId });
  }

  async print(): Promise<void> {
    await this.#surroundings.session.send('Runtime.evaluate', { expression: 'print()' });
  }

  async setContentProtection(): Promise<void> {
    // No Linux desktop keeps a window out of screen captures.
  }

  on<Name extends keyof HostWindowEvents>(
    name: Name,
    listener: HostWindowEvents[Name],
  ): Unsubscribe {
    this.#listeners[name].add(listener);
    return () => this.#listeners[name].delete(listener);
  }

  /** The browser's page has gone. */
  handleClosed(): void {
    this.#isDestroyed = true;
    this.#surroundings.xWindow.onStateChange = undefined;
    this.#emit('closed');
  }

  async #setBounds(bounds: Record<'width' | 'height', number> | Record<'left' | 'top', number>) {
    const { browser } = this.#surroundings;
    await browser.send('Browser.setWindowBounds', { windowId: this.#windowId, bounds });
  }

  #followState(): void {
    const before = this.#state;
    this.#state = this.#surroundings.xWindow.state;
    if (this.#state.isFocused !== before.isFocused) {
      this.#emit(this.#state.isFocused ? 'focus' : 'blur');
    }
    if (this.#state.isMaximized !== before.isMaximized) {
      this.#emit(this.#state.isMaximized ? 'maximize' : 'unmaximize');
    }
  }

  #emit(name: 'readyToShow' | 'focus' | 'blur' | 'maximize' | 'unmaximize' | 'closed'): void {
    for (const listener of [...this.#listeners[name]]) listener();
  }
}
