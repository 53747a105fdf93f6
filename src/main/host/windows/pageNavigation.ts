import type { Protocol } from 'devtools-protocol';
import { isBlankPage } from '../browser/applicationOrigin.ts';
import type { DebuggingSession } from '../browser/debuggingPipe.ts';
import type { Interception, NavigationGuard } from '../browser/interception.ts';
import { WindowFrames } from '../browser/windowFrames.ts';

/** What the window decides about its page. */
export interface PageDecisions {
  /** Whether the page may go to another URL. */
  mayNavigate(url: string): boolean;
  /** Whether the window may close with its page. */
  mayClose(): boolean;
  openWindow(url: string): void;
  /** The first page has rendered. */
  showDrawn(): void;
  /** A page did not load, for the browser's reason. */
  reportFailure(code: string, url: string): void;
}

/**
 * Pages that render nothing but a background count as rendered this long after they have loaded.
 */
const emptyPageTimeoutMs = 300;

/** Follows which page a window shows, and has it decided where the page may lead. */
export class PageNavigation implements NavigationGuard {
  readonly mainFrame: string;
  readonly frames: WindowFrames;
  readonly #session: DebuggingSession;
  readonly #interception: Interception;
  readonly #decisions: PageDecisions;
  /** The URL of the page, as the browser knows it. */
  #url = '';
  /** The URL that the main process has requested, in the application's form and in the browser's. */
  #requestedUrl = '';
  #expectedUrl = '';
  /** The last document that was complete, and the one that `load` waits for, by the browser's names. */
  #completeDocument = '';
  #awaitedDocument: { loaderId: string; stopWaiting: () => void } | undefined;
  #loadCount = 0;
  /** The next question whether the page may go is about another page, not about the window. */
  #isLeavingPage = false;
  #objectsToClosing = false;

  constructor(
    session: DebuggingSession,
    mainFrame: string,
    interception: Interception,
    decisions: PageDecisions,
  ) {
    this.#session = session;
    this.mainFrame = mainFrame;
    this.frames = new WindowFrames(mainFrame);
    this.#interception = interception;
    this.#decisions = decisions;
    session.on('Page.frameNavigated', ({ frame }) => this.#handlePage(frame));
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId !== mainFrame) return;
      this.#url = url;
      this.#isLeavingPage = false;
    });
    session.on('Page.frameRequestedNavigation', (request) => this.#handleRequest(request));
    session.on('Page.windowOpen', ({ url }) => this.handleOpenWindow(url));
    session.on('Page.lifecycleEvent', (event) => this.#handleProgress(event));
    session.on('Page.javascriptDialogOpening', ({ type }) => {
      if (type === 'beforeunload') this.#resolveObjection();
    });
  }

  /** The page's URL in the application's form. */
  get url(): string {
    return this.#interception.toApplicationUrl(this.#url);
  }

  /** Whether the page is one of an application scheme. */
  get isApplicationPage(): boolean {
    return this.url !== this.#url;
  }

  /**
   * Ends when the document is complete, without waiting for its pictures, and also when another
   * document takes its place first.
   */
  async load(url: string): Promise<void> {
    // A web link, as a mail can hold, must not name the origin that stands for one of our schemes.
    const origin = URL.parse(url)?.origin ?? '';
    if (this.#interception.origins.includes(origin))
      throw new PageLoadError('ERR_ACCESS_DENIED', url);
    const browserUrl = this.#interception.toBrowserUrl(url);
    this.#requestedUrl = url;
    this.#expectedUrl = withoutFragment(browserUrl);
    this.#url = '';
    this.expectToLeave();
    this.#awaitedDocument?.stopWaiting();
    const load = ++this.#loadCount;
    const { errorText, loaderId } = await this.#session.send('Page.navigate', { url: browserUrl });
    if (load !== this.#loadCount) return;
    this.#isLeavingPage = false;
    if (errorText) {
      const failure = new PageLoadError(errorText, url);
      this.#decisions.reportFailure(failure.code, url);
      throw failure;
    }
    if (loaderId === undefined || loaderId === this.#completeDocument) return;
    await new Promise<void>((stopWaiting) => {
      this.#awaitedDocument = { loaderId, stopWaiting };
    });
  }

  /** Loads the page again, or the next one if that is already on its way. */
  async reload(): Promise<void> {
    if (!this.#url && this.#requestedUrl) return this.load(this.#requestedUrl);
    this.expectToLeave();
    await this.#session.send('Page.reload');
  }

  /** The main process itself is about to send the page away. */
  expectToLeave(): void {
    this.#isLeavingPage = true;
  }

  async clearHistory(): Promise<void> {
    // During a navigation the browser refuses; `load` brings us back here.
    await this.#session.send('Page.resetNavigationHistory').catch(() => undefined);
  }

  /** From now on, the window asks before it closes. */
  objectToClosing(): void {
    this.#objectsToClosing = true;
    if (this.#url) this.#letPageObject();
  }

  mayLoad(url: string): boolean {
    if (isBlankPage(url)) return this.#expectedUrl === '';
    const target = withoutFragment(this.#interception.toBrowserUrl(url));
    if (target === this.#expectedUrl || target === withoutFragment(this.#url)) return true;
    return this.#mayNavigate(url);
  }

  /** A frame of the page wants a window of its own. */
  handleOpenWindow(url: string): void {
    this.#decisions.openWindow(this.#interception.toApplicationUrl(url));
  }

  /** The page has gone for good. */
  dispose(): void {
    this.#interception.detach(this.#session);
    this.#awaitedDocument?.stopWaiting();
  }

  /**
   * The window's listeners are called for every attempt, but a web page never reaches our schemes.
   */
  #mayNavigate(url: string): boolean {
    const isAllowed = this.#decisions.mayNavigate(url);
    return isAllowed && (this.frames.showsApplication || /^https?:/i.test(url));
  }

  #handlePage(frame: Protocol.Page.Frame): void {
    const { parentId, loaderId, url, urlFragment = '', unreachableUrl = url } = frame;
    if (parentId || isBlankPage(unreachableUrl)) return;
    // `load` reports its own failures, with their reason.
    if (frame.unreachableUrl && withoutFragment(unreachableUrl) !== this.#expectedUrl)
      this.#decisions.reportFailure('ERR_FAILED', unreachableUrl);
    if (loaderId !== this.#awaitedDocument?.loaderId) this.#awaitedDocument?.stopWaiting();
    this.#url = url + urlFragment;
    this.#isLeavingPage = false;
    if (this.#objectsToClosing) this.#letPageObject();
  }

  #handleRequest({ frameId, url, disposition }: Protocol.Page.FrameRequestedNavigationEvent): void {
    if (disposition === 'newTab' || disposition === 'newWindow') this.handleOpenWindow(url);
    if (disposition !== 'currentTab' || frameId !== this.mainFrame) return;
    this.expectToLeave();
    // Web URLs are checked when they are requested.
    const isOfWeb = /^(https?|data|blob|about|javascript):/i.test(url);
    if (!isOfWeb && this.#mayNavigate(url)) this.#interception.notify(url);
  }

  #handleProgress({ frameId, name, loaderId }: Protocol.Page.LifecycleEventEvent): void {
    if (frameId !== this.mainFrame || !this.#url) return;
    if (name === 'DOMContentLoaded') {
      this.#completeDocument = loaderId;
      if (loaderId === this.#awaitedDocument?.loaderId) this.#awaitedDocument.stopWaiting();
    } else if (name === 'firstContentfulPaint') this.#decisions.showDrawn();
    else if (name === 'load') {
      setTimeout(() => this.#decisions.showDrawn(), emptyPageTimeoutMs).unref();
      // Nothing leads back from a page of ours: the main process alone decides which one stands here.
      if (this.isApplicationPage) void this.clearHistory();
    }
  }

  /**
   * The window manager tells the browser alone that a user closes the window, and the browser asks
   * nobody but the page. So the page objects, and the browser's question comes to us. It heeds only
   * pages that a user has used.
   */
  #letPageObject(): void {
    const expression = 'onbeforeunload = (event) => event.preventDefault()';
    this.#session
      .send('Runtime.evaluate', { expression, userGesture: true, silent: true })
      // The page may have gone, and its successor gets the same.
      .catch(() => undefined);
  }

  #resolveObjection(): void {
    const accept = this.#isLeavingPage || this.#decisions.mayClose();
    this.#isLeavingPage = false;
    this.#session
      .send('Page.handleJavaScriptDialog', { accept })
      // A user may have been faster.
      .catch(() => undefined);
  }
}

/** A page did not load. */
class PageLoadError extends Error {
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
