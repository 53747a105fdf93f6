import type { BrowserProcess } from '../browser/browserProcess.ts';
import type { DebuggingSession } from '../browser/debuggingPipe.ts';
import type { Interception } from '../browser/interception.ts';
import type { LoopbackTransfer } from '../browser/loopbackTransfer.ts';
import { firstProfile } from '../browser/profile.ts';
import type { XWindow } from '../desktop/xWindow.ts';
import type { XWindows } from '../desktop/xWindows.ts';
import type { HostWindowOptions, PageLabels } from '../hostTypes.ts';
import { ChromiumWindow } from './chromiumWindow.ts';

/** A page of the browser that the debugging protocol has attached us to. */
interface AttachedPage {
  targetId: string;
  session: DebuggingSession;
}

/** The part of a storage partition that its windows use. */
export interface WindowStorage {
  readonly interception: Interception;
  /** The name of the browser profile. */
  readonly profile: string;
}

type BlankWindow = [page: AttachedPage, xWindow: XWindow];

/** Creates the application's windows and knows the open ones. */
export class Windows {
  onAllClosed: (() => void) | undefined;
  pageLabels: PageLabels = {
    cut: 'Cut',
    copy: 'Copy',
    paste: 'Paste',
    loadFailed: "The page can't be loaded",
    retry: 'Retry',
    close: 'Close',
  };
  readonly #browser: BrowserProcess;
  readonly #xWindows: XWindows;
  readonly #transfer: LoopbackTransfer;
  readonly #expected = new Map<string, (page: AttachedPage) => void>();
  readonly #open = new Map<string, ChromiumWindow>();
  /** Blank windows that nobody uses yet, by profile; the browser starts with one. */
  readonly #spare = new Map<string, Promise<BlankWindow>>();
  /** Blank windows that are just becoming windows of the application, by profile. */
  readonly #opening = new Map<string, Promise<BlankWindow>>();
  #lastId = 0;
  #isClosing = false;

  constructor(browser: BrowserProcess, xWindows: XWindows, transfer: LoopbackTransfer) {
    this.#browser = browser;
    this.#xWindows = xWindows;
    this.#transfer = transfer;
    const { pipe } = browser;
    pipe.browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const { targetId, type, url, openerId } = targetInfo;
      const session = pipe.session(sessionId);
      const expected = this.#expected.get(url);
      this.#expected.delete(url);
      if (expected) expected({ targetId, session });
      else if (type === 'page') {
        void this.#refuse(targetId, session, openerId !== undefined);
      } else void letRun(session);
    });
    pipe.browser.on('Target.detachedFromTarget', ({ targetId = '' }) => {
      this.#handleClosed(targetId);
    });
    pipe.browser.on('Target.targetCrashed', ({ targetId, status, errorCode }) => {
      this.#open.get(targetId)?.handleCrashed(status, errorCode);
    });
    void browser.ended.then(() => {
      for (const targetId of [...this.#open.keys()]) this.#handleClosed(targetId);
    });
    this.#spare.set(firstProfile, this.#expect(browser.firstWindow));
    // A browser that has ended already is reported by its process.
    followTargets(pipe.browser).catch(() => undefined);
    // Without it, the browser doesn't say how a page's process has ended.
    pipe.browser
      .send('Target.setDiscoverTargets', { discover: true, filter: [{ type: 'page' }] })
      .catch(() => undefined);
  }

  list(): ChromiumWindow[] {
    return [...this.#open.values()];
  }

  get haveOpened(): boolean {
    return this.#lastId > 0;
  }

  async create(options: HostWindowOptions, storage: WindowStorage): Promise<ChromiumWindow> {
    const { profile, interception } = storage;
    const blankWindow = this.#prepareSpare(profile);
    this.#spare.delete(profile);
    this.#opening.set(profile, blankWindow);
    const [{ targetId, session }, xWindow] = await blankWindow;
    const window = new ChromiumWindow({
      id: ++this.#lastId,
      profile,
      targetId,
      session,
      browser: this.#browser.pipe.browser,
      interception,
      transfer: this.#transfer,
      xWindow,
      options,
      getPageLabels: () => this.pageLabels,
    });
    this.#open.set(targetId, window);
    this.#opening.delete(profile);
    this.#followFrames(session, targetId, window, interception);
    await Promise.all([window.init(options), followTargets(session)]);
    void letRun(session);
    return window;
  }

  /** A page of a profile, through which its storage can be reached. */
  async findPage(profile: string): Promise<DebuggingSession> {
    const open = [...this.#open.values()].find((window) => window.profile === profile);
    if (open) return open.session;
    const opening = await this.#opening.get(profile);
    if (opening) return opening[0].session;
    const [{ session }] = await this.#prepareSpare(profile);
    await letRun(session);
    return session;
  }

  /** A window that shows a page of the application; the one with the focus, if it does. */
  findApplicationWindow(): ChromiumWindow | undefined {
    const windows = [...this.#open.values()].filter(
      ({ navigation }) => navigation.isApplicationPage,
    );
    return windows.find((window) => window.isFocused()) ?? windows[0];
  }

  /** Closes every window, without asking it. */
  async closeAll(): Promise<void> {
    this.#isClosing = true;
    await Promise.allSettled([...this.#open.values()].map((window) => window.destroy()));
  }

  #handleClosed(targetId: string): void {
    const window = this.#open.get(targetId);
    if (!window) return;
    this.#open.delete(targetId);
    this.#xWindows.forget(window.xWindow);
    window.handleClosed();
    if (this.#open.size === 0) this.onAllClosed?.();
  }

  #prepareSpare(profile: string): Promise<BlankWindow> {
    // The browser ends with its last window; opening another would start a new browser.
    if (this.#isClosing) return Promise.reject(new Error('The application is quitting'));
    const spare = this.#spare.get(profile);
    if (spare) return spare;
    const opened = this.#browser.openWindow(profile).then((name) => this.#expect(name));
    this.#spare.set(profile, opened);
    opened.catch(() => {
      // Forgotten, so that the next request tries again.
      for (const windows of [this.#spare, this.#opening]) {
        if (windows.get(profile) === opened) windows.delete(profile);
      }
    });
    return opened;
  }

  #expect(name: string): Promise<BlankWindow> {
    const page = new Promise<AttachedPage>((resolve) => {
      this.#expected.set(this.#browser.getBlankPage(name), resolve);
    });
    return Promise.all([page, this.#xWindows.find(name)]);
  }

  /** Frames of other sites and workers are attached to on their own, like the page itself. */
  #followFrames(
    parent: DebuggingSession,
    parentId: string,
    window: ChromiumWindow,
    interception: Interception,
  ): void {
    parent.on('Target.attachedToTarget', async ({ sessionId, targetInfo }) => {
      const { frames } = window.navigation;
      frames.add(targetInfo.targetId, targetInfo.parentFrameId ?? parentId);
      const session = this.#browser.pipe.session(sessionId);
      this.#followFrames(session, targetInfo.targetId, window, interception);
      session.on('Page.windowOpen', ({ url }) => window.navigation.handleOpenWindow(url));
      // What a worker doesn't know of these it refuses.
      await Promise.allSettled([
        interception.attach(session, frames),
        targetInfo.type === 'iframe' && window.frameScripts.attach(session),
        session.send('Page.enable'),
        followTargets(session),
      ]);
      await letRun(session);
    });
    parent.on('Target.detachedFromTarget', ({ sessionId }) => {
      interception.detach(this.#browser.pipe.session(sessionId));
    });
  }

  /** Closes a window that a page or the browser itself has opened, before it loads anything. */
  async #refuse(targetId: string, session: DebuggingSession, hasOpener: boolean): Promise<void> {
    if (hasOpener) {
      // The opener stands still until the new page runs.
      session.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] }).catch(() => undefined);
      void letRun(session);
    }
    // It may have closed by itself.
    const { browser } = this.#browser.pipe;
    await browser.send('Target.closeTarget', { targetId }).catch(() => undefined);
  }
}

/** Attaches to everything that begins below a target, before it runs. */
async function followTargets(session: DebuggingSession): Promise<void> {
  await session.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: true,
    flatten: true,
  });
}

async function letRun(session: DebuggingSession): Promise<void> {
  // A target that has ended meanwhile needs it no more.
  await session.send('Runtime.runIfWaitingForDebugger').catch(() => undefined);
}
