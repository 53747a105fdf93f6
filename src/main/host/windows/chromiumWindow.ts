/*
 * Joins one page of the browser with one X window, so that the application steers both through a
 * single object. Commands take two ways: showing, focus and maximizing go to the X window, while
 * size, title, printing and loading go through the debugging session. The constructor ties
 * navigation, messages and frame scripts to one shared set of listeners per event; `init` then has
 * to finish before the first page is loaded, because scripts registered for new documents miss
 * those that exist already. What happens in the page or the X window comes back as events, and
 * before closing or navigating the listeners are asked for consent. The end is reached in
 * `handleClosed`, for which `destroy` waits.
 */
import type { Protocol } from 'devtools-protocol';
import type { DebuggingSession } from '../browser/debuggingPipe.ts';
import type { Interception } from '../browser/interception.ts';
import type { LoopbackTransfer } from '../browser/loopbackTransfer.ts';
import type { XWindow } from '../desktop/xWindow.ts';
import type {
  HostWindow,
  HostWindowEvents,
  HostWindowOptions,
  PageLabels,
  Unsubscribe,
} from '../hostTypes.ts';
import { FrameScripts } from './frameScripts.ts';
import { PageNavigation } from './pageNavigation.ts';
import { addPageScripts } from './pageScripts.ts';
import { watchResponses } from './watchResponses.ts';
import { startScriptFailure, WindowMessages } from './windowMessages.ts';
import { WindowPlace } from './windowPlace.ts';

export interface WindowSurroundings {
  id: number;
  profile: string;
  /** Names the page in the browser; its main frame bears the same name. */
  targetId: string;
  session: DebuggingSession;
  /**
   * Commands about the page as a whole, such as finding its window or closing it, go through this
   * session instead of the page's own.
   */
  browser: DebuggingSession;
  interception: Interception;
  transfer: LoopbackTransfer;
  xWindow: XWindow;
  options: HostWindowOptions;
  /**
   * Handed on without its object and called again for each request of a frame, so it must not rely
   * on `this`.
   */
  getPageLabels(): PageLabels;
}

/** The events whose listeners decide nothing. */
type Notice = Exclude<keyof HostWindowEvents, 'close' | 'navigate'>;

/**
 * Mapping over the event names makes the compiler demand a set for each of them. As a set, it
 * holds a function that is added twice only once, and the first unsubscribing removes it.
 */
type Listeners = { [Name in keyof HostWindowEvents]: Set<HostWindowEvents[Name]> };

/** A window of the application: a page of the browser in a window without address bar. */
export class ChromiumWindow implements HostWindow {
  readonly id: number;
  readonly profile: string;
  readonly session: DebuggingSession;
  readonly messages: WindowMessages;
  readonly navigation: PageNavigation;
  readonly xWindow: XWindow;
  readonly frameScripts: FrameScripts;
  readonly #browser: DebuggingSession;
  readonly #interception: Interception;
  /**
   * The browser has to be asked for its window id first. `setSize` and `center` wait for this
   * promise, so they can be called right after construction, and they reject if the id can't be
   * had.
   */
  readonly #place: Promise<WindowPlace>;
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
    unresponsive: new Set(),
    responsive: new Set(),
    pageError: new Set(),
    scriptMissing: new Set(),
    startScriptFailed: new Set(),
    consoleMessage: new Set(),
    loadFailed: new Set(),
    pageChanged: new Set(),
  };
  /** The new window has got its size and place; its first page loads meanwhile. */
  #placed: Promise<void> | undefined;
  /**
   * Becomes true only in `handleClosed`, so it is still false while `destroy` waits for the
   * browser.
   */
  #isDestroyed = false;
  #hasDrawn = false;
  /**
   * The state that listeners were last told of. `#followState` compares against it, which needs
   * `xWindow.state` to be a new object after a change rather than the same one altered.
   */
  #state: XWindow['state'];

  constructor(surroundings: WindowSurroundings) {
    const { targetId, session, interception, transfer, xWindow, browser } = surroundings;
    this.id = surroundings.id;
    this.profile = surroundings.profile;
    this.session = session;
    this.xWindow = xWindow;
    this.#browser = browser;
    this.#interception = interception;
    this.#state = xWindow.state;
    this.#place = browser
      .send('Browser.getWindowForTarget', { targetId })
      .then(({ windowId }) => new WindowPlace(session, windowId));
    this.navigation = new PageNavigation(session, targetId, interception, {
      // One refusal is enough, and the listeners after it are not asked. Without listeners,
      // `every` yields true and the navigation goes ahead.
      mayNavigate: (url) => [...this.#listeners.navigate].every((listener) => listener(url)),
      mayClose: () => this.#mayClose(),
      openWindow: (url) => this.#emit('openWindow', url),
      // Only the first drawing is announced as `readyToShow`; the flag keeps later pages from
      // announcing it again.
      showDrawn: () => {
        if (!this.#hasDrawn && !this.#isDestroyed) this.#emit('readyToShow');
        this.#hasDrawn = true;
      },
      reportFailure: (code, url) => this.#emit('loadFailed', code, url),
    });
    this.messages = new WindowMessages({
      session,
      transfer,
      mainFrame: targetId,
      // The origins are looked up at each call instead of being copied here.
      isApplicationOrigin: (origin) => interception.origins.includes(origin),
      describeCaller: () => ({ sender: this, url: this.navigation.url }),
    });
    this.frameScripts = new FrameScripts(session, surroundings.options, {
      getPageLabels: surroundings.getPageLabels,
      openLink: (url) => this.navigation.handleOpenWindow(url),
      // Goes through `close` rather than `destroy`, so the `close` listeners can still keep the
      // window open.
      close: () => void this.close(),
    });
    session.on('Page.frameNavigated', ({ frame }) => {
      // Only the main frame has no parent. Frames inside the page, such as that of a mail, don't
      // count as a change of page.
      if (!frame.parentId) this.#emit('pageChanged', interception.toApplicationUrl(frame.url));
    });
    session.on('Runtime.exceptionThrown', ({ exceptionDetails: { exception, text } }) => {
      // An Error brings a description with its message and stack. A thrown string has only a
      // value: `throw 'x'` becomes "Uncaught x".
      const description = exception?.description ?? `${text} ${exception?.value ?? ''}`;
      const isOfStart = description.includes(startScriptFailure);
      this.#emit(isOfStart ? 'startScriptFailed' : 'pageError', description);
    });
    session.on('Runtime.consoleAPICalled', ({ type, args }) => {
      // Checked first, so that no texts are put together when nobody listens.
      if (this.#listeners.consoleMessage.size === 0 || !this.navigation.isApplicationPage) return;
      // Strings and numbers arrive as a value, objects only as a description: `console.log('a',
      // {})` becomes "a Object".
      const texts = args.map(({ value, description = '' }) => `${value ?? description}`);
      this.#emit('consoleMessage', type, texts.join(' '));
    });
  }

  get isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  /** Prepares the window for its first page. */
  async init(options: HostWindowOptions): Promise<void> {
    const { width, height, startScript, backgroundColor, parent } = options;
    const { session, xWindow } = this;
    // `parent` follows the spread options to replace the window in them with its X window.
    xWindow.appearance = {
      ...options,
      parent: parent instanceof ChromiumWindow ? parent.xWindow : undefined,
    };
    xWindow.onStateChange = () => this.#followState();
    // The size comes first, since centring depends on it. The promise is kept for `show` rather
    // than awaited, so that placing the window doesn't hold up the page.
    this.#placed = this.setSize(width, height).then(() => this.center());
    // A window that closes this early needs no place; `show` sees the failure otherwise.
    this.#placed.catch(() => undefined);
    // All of these run at once, and a single failure rejects `init`. Without a background colour
    // or start script, the entry is a plain falsy value, which `Promise.all` takes as done.
    await Promise.all([
      this.#interception.attach(session, this.navigation.frames, this.navigation),
      this.frameScripts.attach(session),
      session.send('Page.enable'),
      session.send('Page.setLifecycleEventsEnabled', { enabled: true }),
      backgroundColor &&
        session.send('Emulation.setDefaultBackgroundColorOverride', {
          color: parseColor(backgroundColor),
        }),
      addPageScripts(session, xWindow, options, (url) => {
        // Another page may already be on its way.
        if (this.navigation.isApplicationPage)
          this.#emit('scriptMissing', this.#interception.toApplicationUrl(url));
      }),
      startScript && this.messages.connect(startScript),
      watchResponses(session, {
        browser: this.#browser,
        isVisible: () => this.isVisible(),
        onChange: (isResponsive) => this.#emit(isResponsive ? 'responsive' : 'unresponsive'),
      }).then((stop) => this.on('closed', stop)),
    ]);
  }

  loadUrl(url: string): Promise<void> {
    return this.navigation.load(url);
  }

  reload(): Promise<void> {
    return this.navigation.reload();
  }

  async show(): Promise<void> {
    // Keeps the window from appearing before it has its size and place. If placing failed, the
    // error surfaces here.
    await this.#placed;
    await this.xWindow.show();
  }

  async hide(): Promise<void> {
    this.xWindow.hide();
  }

  async focus(): Promise<void> {
    this.xWindow.activate();
  }

  async minimize(): Promise<void> {
    this.xWindow.minimize();
  }

  async maximize(): Promise<void> {
    this.xWindow.setMaximized(true);
  }

  async unmaximize(): Promise<void> {
    this.xWindow.setMaximized(false);
  }

  async restore(): Promise<void> {
    this.xWindow.activate();
  }

  async isMinimized(): Promise<boolean> {
    return this.xWindow.state.isMinimized;
  }

  async isMaximized(): Promise<boolean> {
    return this.xWindow.state.isMaximized;
  }

  isVisible(): boolean {
    return this.xWindow.isVisible;
  }

  isFocused(): boolean {
    return this.xWindow.state.isFocused;
  }

  async setSize(width: number, height: number): Promise<void> {
    await (await this.#place).setSize(width, height);
  }

  async center(): Promise<void> {
    await (await this.#place).center();
  }

  async setTitle(title: string): Promise<void> {
    // `JSON.stringify` turns the title into a string literal, so quotes and line breaks in it
    // can't end the expression. It changes the current document only; the next page brings its own
    // title.
    await this.session.send('Runtime.evaluate', {
      expression: `document.title = ${JSON.stringify(title)}`,
    });
  }

  clearHistory(): Promise<void> {
    return this.navigation.clearHistory();
  }

  /**
   * Also resolves when a listener has objected and the window stays, so callers can't conclude
   * from it that the window is gone. `destroy` asks nobody.
   */
  async close(): Promise<void> {
    if (this.#mayClose()) await this.destroy();
  }

  async destroy(): Promise<void> {
    // The `closed` event won't come a second time, so waiting for it here would never end.
    if (this.#isDestroyed) return;
    this.navigation.expectToLeave();
    // Listens before the command is sent, so the event can't be missed. A second call in the
    // meantime waits for the same event.
    const closed = new Promise<void>((resolve) => this.#listeners.closed.add(resolve));
    // The main frame bears the same name as the target, so its id serves for closing the page.
    const { mainFrame: targetId } = this.navigation;
    // A window that is closing already is no failure.
    this.#browser.send('Target.closeTarget', { targetId }).catch(() => undefined);
    await closed;
  }

  async print(): Promise<void> {
    // The page stands still while the dialog is open; we don't.
    await this.session.send('Runtime.evaluate', { expression: 'setTimeout(print)' });
  }

  async setOverlayIcon(): Promise<void> {
    // Only the Windows taskbar has overlay icons.
  }

  async setContentProtection(): Promise<boolean> {
    // No Linux desktop keeps a window out of screen captures.
    return false;
  }

  on<Name extends keyof HostWindowEvents>(
    name: Name,
    listener: HostWindowEvents[Name],
  ): Unsubscribe {
    this.#listeners[name].add(listener);
    // The navigation is told when a `close` listener is added, but not when one is removed.
    if (name === 'close') this.navigation.objectToClosing();
    return () => this.#listeners[name].delete(listener);
  }

  /** The page's process has gone; the window stays. */
  handleCrashed(reason: string, exitCode: number): void {
    this.#emit('crashed', reason, exitCode);
  }

  /** The browser's page has gone, and the window with it. */
  handleClosed(): void {
    // Set before the event, so that listeners of `closed` already find the window destroyed.
    this.#isDestroyed = true;
    this.navigation.dispose();
    this.#emit('closed');
  }

  #mayClose(): boolean {
    // Only an explicit false keeps the window open; a listener that returns nothing agrees. The
    // first false ends the round.
    return [...this.#listeners.close].every((listener) => listener() !== false);
  }

  #followState(): void {
    const before = this.#state;
    // Stored before anything is emitted: a listener that causes another change is then compared
    // with this state, not with the old one.
    this.#state = this.xWindow.state;
    const { isFocused, isMaximized } = this.#state;
    if (isFocused !== before.isFocused) this.#emit(isFocused ? 'focus' : 'blur');
    if (isMaximized !== before.isMaximized) this.#emit(isMaximized ? 'maximize' : 'unmaximize');
  }

  #emit<Name extends Notice>(name: Name, ...args: Parameters<HostWindowEvents[Name]>): void {
    // The signature has already matched the arguments to the event, but the compiler can't follow
    // that for a generic name, hence the cast.
    const listeners = this.#listeners[name] as Set<(...args: unknown[]) => void>;
    // Goes through a copy, so listeners may add or remove others meanwhile without changing this
    // round. One that throws keeps the rest from being called.
    for (const listener of [...listeners]) listener(...args);
  }
}

/** Reads "#f6f6f6" or "#fff". */
function parseColor(color: string): Protocol.DOM.RGBA {
  const digits = color.slice(1);
  // Three digits are doubled first: "#1af" becomes "11aaff", then the pairs 11, aa and ff, which
  // are 17, 170 and 255.
  const parts = (digits.length === 3 ? digits.replaceAll(/./g, '$&$&') : digits).match(/../g) ?? [];
  // A missing pair counts as 255. A fourth pair, the opacity, is dropped.
  const [r = 255, g = 255, b = 255] = parts.map((part) => Number.parseInt(part, 16));
  return { r, g, b };
}
