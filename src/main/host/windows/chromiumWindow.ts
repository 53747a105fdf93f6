import type { Protocol } from 'devtools-protocol';
import { blankPage } from '../browser/browserProcess.ts';
import type { DebuggingSession } from '../browser/debuggingPipe.ts';
import type { Interception, NavigationGuard } from '../browser/interception.ts';
import type { LoopbackTransfer } from '../browser/loopbackTransfer.ts';
import type { XWindow } from '../desktop/xWindow.ts';
import type { HostWindow, HostWindowEvents, HostWindowOptions, Unsubscribe } from '../hostTypes.ts';
import { watchTitleBar } from './titleBar.ts';
import { WindowMessages } from './windowMessages.ts';

export interface WindowSurroundings {
  id: number;
  profile: string;
  /** Names the page in the browser; its main frame bears the same name. */
  targetId: string;
  session: DebuggingSession;
  browser: DebuggingSession;
  interception: Interception;
  transfer: LoopbackTransfer;
  xWindow: XWindow;
}

type Listeners = { [Name in keyof HostWindowEvents]: Set<HostWindowEvents[Name]> };

/** Pages that draw nothing but a background count as drawn this long after they have loaded. */
const patienceWithEmptyPages = 300;

/** Scripts of the host see a page's document in this world, but not the page's scripts. */
const hostWorld = 'desktop host';

/** A window of the application: a page of the browser in a window without address bar. */
export class ChromiumWindow implements HostWindow, NavigationGuard {
  readonly id: number;
  readonly profile: string;
  readonly session: DebuggingSession;
  readonly mainFrame: string;
  readonly messages: WindowMessages;
  readonly xWindow: XWindow;
  readonly #browser: DebuggingSession;
  readonly #interception: Interception;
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
  /** The new window has got its size and place; its first page loads meanwhile. */
  #placed: Promise<void> | undefined;
  /** The address of the page, as the browser knows it. */
  #url = '';
  /** The address that the main process has asked for. */
  #expectedUrl = '';
  /** The last document that was complete, and what waits for others, by the browser's names. */
  #completeDocument = '';
  readonly #awaitedDocuments = new Map<string, () => void>();
  /** The page goes because we, or the page itself, want another one; the window stays. */
  #isLeavingPage = false;
  #isDestroyed = false;
  #hasDrawn = false;
  #state: XWindow['state'];

  constructor(surroundings: WindowSurroundings) {
    const { id, profile, targetId, session, browser, interception, transfer, xWindow } =
      surroundings;
    this.id = id;
    this.profile = profile;
    this.mainFrame = targetId;
    this.xWindow = xWindow;
    this.session = session;
    this.#browser = browser;
    this.#interception = interception;
    this.#state = xWindow.state;
    this.messages = new WindowMessages({
      session,
      transfer,
      mainFrame: targetId,
      isApplicationOrigin: (origin) => interception.origins.includes(origin),
      describeCaller: () => ({ sender: this, url: interception.toApplicationUrl(this.#url) }),
    });
  }

  get isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  /** Whether the page is one of an application scheme. */
  get showsApplicationPage(): boolean {
    return this.#interception.toApplicationUrl(this.#url) !== this.#url;
  }

  /** Prepares the window for its first page. */
  async init(options: HostWindowOptions): Promise<void> {
    const { width, height, title, startScript, backgroundColor, parent } = options;
    const session = this.session;
    this.#followPage();
    this.xWindow.appearance = {
      ...options,
      parent: parent instanceof ChromiumWindow ? parent.xWindow : undefined,
    };
    this.xWindow.onStateChange = () => this.#followState();
    const [{ windowId }] = await Promise.all([
      this.#browser.send('Browser.getWindowForTarget', { targetId: this.mainFrame }),
      this.#interception.attach(session, this),
      session.send('Page.enable'),
      session.send('Page.setLifecycleEventsEnabled', { enabled: true }),
      backgroundColor &&
        session.send('Emulation.setDefaultBackgroundColorOverride', {
          color: parseColor(backgroundColor),
        }),
      this.#runInPages(`addEventListener('DOMContentLoaded', () => {
        document.title ||= ${JSON.stringify(title)};
      })`),
      options.fullscreenable === false &&
        this.#runInPages(`addEventListener('keydown', (event) => {
          if (event.key === 'F11') event.preventDefault();
        }, true)`),
      startScript && this.messages.connect(startScript),
      options.frame === false && this.#followTitleBar(),
    ]);
    this.#windowId = windowId;
    this.#placed = this.setSize(width, height).then(() => this.center());
    // A window that closes this early needs no place; `show` sees the failure otherwise.
    this.#placed.catch(() => undefined);
  }

  async loadUrl(url: string): Promise<void> {
    const browserUrl = this.#interception.toBrowserUrl(url);
    this.#expectedUrl = withoutFragment(browserUrl);
    this.#isLeavingPage = true;
    this.#url = '';
    const { errorText, loaderId } = await this.session.send('Page.navigate', { url: browserUrl });
    if (errorText) throw new PageLoadError(errorText, url);
    if (loaderId === undefined || loaderId === this.#completeDocument) return;
    await new Promise<void>((resolve) => this.#awaitedDocuments.set(loaderId, resolve));
  }

  async reload(): Promise<void> {
    this.#isLeavingPage = true;
    await this.session.send('Page.reload');
  }

  async show(): Promise<void> {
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
    await this.#setBounds({ width, height });
  }

  async center(): Promise<void> {
    const [{ screenInfos }, { bounds }] = await Promise.all([
      this.session.send('Emulation.getScreenInfos'),
      this.#browser.send('Browser.getWindowBounds', { windowId: this.#windowId }),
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

  async setTitle(title: string): Promise<void> {
    await this.session.send('Runtime.evaluate', {
      expression: `document.title = ${JSON.stringify(title)}`,
    });
  }

  async clearHistory(): Promise<void> {
    // While one page gives way to another the browser refuses; `load` brings us back here.
    await this.session.send('Page.resetNavigationHistory').catch(() => undefined);
  }

  async close(): Promise<void> {
    if (this.#mayClose()) await this.destroy();
  }

  async destroy(): Promise<void> {
    if (this.#isDestroyed) return;
    this.#isLeavingPage = true;
    await this.#browser.send('Target.closeTarget', { targetId: this.mainFrame });
  }

  async print(): Promise<void> {
    // The page stands still while the dialog is open; we don't.
    await this.session.send('Runtime.evaluate', { expression: 'setTimeout(print)' });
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
    if (name === 'close' && this.#url) this.#letPageObject();
    return () => this.#listeners[name].delete(listener);
  }

  mayLoad(url: string): boolean {
    const target = withoutFragment(this.#interception.toBrowserUrl(url));
    if (target === this.#expectedUrl || target === withoutFragment(this.#url)) return true;
    return this.#mayNavigate(url);
  }

  /** A frame of the window's page wants a window of its own. */
  handleOpenWindow(url: string): void {
    const target = this.#interception.toApplicationUrl(url);
    for (const listener of [...this.#listeners.openWindow]) listener(target);
  }

  /** The browser's page has gone, and the window with it. */
  handleClosed(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.#interception.detach(this.session);
    for (const stopWaiting of this.#awaitedDocuments.values()) stopWaiting();
    this.#emit('closed');
  }

  #followPage(): void {
    const session = this.session;
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId || frame.url.startsWith(blankPage(''))) return;
      this.#url = frame.url + (frame.urlFragment ?? '');
      this.#isLeavingPage = false;
      if (this.#listeners.close.size > 0) this.#letPageObject();
    });
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId === this.mainFrame) this.#url = url;
    });
    session.on('Page.frameRequestedNavigation', (request) => this.#followRequest(request));
    session.on('Page.windowOpen', ({ url }) => this.handleOpenWindow(url));
    session.on('Page.lifecycleEvent', ({ frameId, name, loaderId }) => {
      if (frameId !== this.mainFrame || !this.#url) return;
      if (name === 'DOMContentLoaded') {
        this.#completeDocument = loaderId;
        this.#awaitedDocuments.get(loaderId)?.();
        this.#awaitedDocuments.delete(loaderId);
      }
      if (name === 'firstContentfulPaint') this.#announceDrawn();
      if (name !== 'load') return;
      setTimeout(() => this.#announceDrawn(), patienceWithEmptyPages).unref();
      // Nothing leads back from a page of ours: the main process alone decides which one stands here.
      if (this.showsApplicationPage) void this.clearHistory();
    });
    session.on('Page.javascriptDialogOpening', (dialog) => this.#answerDialog(dialog));
    session.on('Inspector.targetCrashed', () => {
      for (const listener of [...this.#listeners.crashed]) listener('crashed');
    });
  }

  async #followTitleBar(): Promise<void> {
    const { session } = this;
    const name = 'postTitleBar';
    session.on('Runtime.bindingCalled', (call) => {
      if (call.name === name) this.xWindow.setTitleBar(call.payload && JSON.parse(call.payload));
    });
    await Promise.all([
      session.send('Runtime.enable'),
      session.send('Runtime.addBinding', { name, executionContextName: hostWorld }),
      this.#runInPages(`(${watchTitleBar})(${name})`),
    ]);
  }

  /** Runs a script in the main frame of each page before its own, out of their sight. */
  async #runInPages(script: string): Promise<void> {
    await this.session.send('Page.addScriptToEvaluateOnNewDocument', {
      worldName: hostWorld,
      source: `if (globalThis.top === globalThis) { ${script}; }`,
    });
  }

  #followRequest({ frameId, url, disposition }: Protocol.Page.FrameRequestedNavigationEvent): void {
    if (disposition !== 'currentTab') this.handleOpenWindow(url);
    else if (frameId === this.mainFrame) {
      this.#isLeavingPage = true;
      // Addresses of the web are asked about when they are requested.
      if (!/^(https?|data|blob|about|javascript):/i.test(url)) this.#mayNavigate(url);
    }
  }

  /**
   * The window manager tells the browser alone that a person closes the window, and the browser
   * asks nobody but the page. So the page objects, and the browser's question comes to us. It heeds
   * only pages that a person has used.
   */
  #letPageObject(): void {
    const expression = `onbeforeunload = (event) => event.preventDefault()`;
    this.session
      .send('Runtime.evaluate', { expression, userGesture: true, silent: true })
      // The page may have gone, and its successor gets the same.
      .catch(() => undefined);
  }

  #answerDialog({ type }: Protocol.Page.JavascriptDialogOpeningEvent): void {
    if (type !== 'beforeunload') return;
    const accept = this.#isLeavingPage || this.#mayClose();
    this.session
      .send('Page.handleJavaScriptDialog', { accept })
      // A person may have been faster.
      .catch(() => undefined);
  }

  #mayNavigate(url: string): boolean {
    return [...this.#listeners.navigate].every((listener) => listener(url));
  }

  #mayClose(): boolean {
    return [...this.#listeners.close].every((listener) => listener() !== false);
  }

  async #setBounds(bounds: Protocol.Browser.Bounds): Promise<void> {
    const windowId = this.#windowId;
    const { isMaximized, isMinimized } = this.xWindow.state;
    if (isMaximized || isMinimized) {
      await this.#browser.send('Browser.setWindowBounds', {
        windowId,
        bounds: { windowState: 'normal' },
      });
    }
    await this.#browser.send('Browser.setWindowBounds', { windowId, bounds });
  }

  #announceDrawn(): void {
    if (this.#hasDrawn || this.#isDestroyed) return;
    this.#hasDrawn = true;
    this.#emit('readyToShow');
  }

  #followState(): void {
    const before = this.#state;
    this.#state = this.xWindow.state;
    const { isFocused, isMaximized } = this.#state;
    if (isFocused !== before.isFocused) this.#emit(isFocused ? 'focus' : 'blur');
    if (isMaximized !== before.isMaximized) this.#emit(isMaximized ? 'maximize' : 'unmaximize');
  }

  #emit(name: 'readyToShow' | 'focus' | 'blur' | 'maximize' | 'unmaximize' | 'closed'): void {
    for (const listener of [...this.#listeners[name]]) listener();
  }
}

/** A page did not load. */
export class PageLoadError extends Error {
  /** The browser's name of the reason, such as "ERR_ABORTED". */
  readonly code: string;

  constructor(reason: string, url: string) {
    const code = reason.replace(/^net::/, '');
    super(`${code} (${url})`);
    this.code = code;
  }
}

function withoutFragment(url: string): string {
  return URL.parse(url)?.href.replace(/#.*$/s, '') ?? url;
}

/** Reads "#f6f6f6" or "#fff". */
function parseColor(color: string): Protocol.DOM.RGBA {
  const digits = color.slice(1);
  const parts = (digits.length === 3 ? digits.replaceAll(/./g, '$&$&') : digits).match(/../g) ?? [];
  const [r = 255, g = 255, b = 255] = parts.map((part) => Number.parseInt(part, 16));
  return { r, g, b };
}
