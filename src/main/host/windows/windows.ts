import { type BrowserProcess, blankPage } from '../browser/browserProcess.ts';
import type { DebuggingSession } from '../browser/debuggingPipe.ts';
import type { Interception } from '../browser/interception.ts';
import type { LoopbackTransfer } from '../browser/loopbackTransfer.ts';
import type { XWindow } from '../desktop/xWindow.ts';
import type { XWindows } from '../desktop/xWindows.ts';
import type { HostWindowOptions } from '../hostTypes.ts';
import { ChromiumWindow } from './chromiumWindow.ts';

/** A page of the browser that the debugging protocol has attached us to. */
export interface AttachedPage {
  targetId: string;
  browserContextId: string | undefined;
  session: DebuggingSession;
}

/** The part of a storage partition that its windows use. */
export interface WindowStorage {
  readonly interception: Interception;
  /** The name of the browser profile; the browser's first one when absent. */
  readonly profile: string | undefined;
  /** Learns of a page through which the partition can be reached. */
  handlePage(page: AttachedPage): Promise<void>;
}

type BlankWindow = [page: AttachedPage, xWindow: XWindow];

/** Creates the application's windows and knows the open ones. */
export class Windows {
  onAllClosed: (() => void) | undefined;
  readonly #browser: BrowserProcess;
  readonly #xWindows: XWindows;
  readonly #transfer: LoopbackTransfer;
  readonly #expected = new Map<string, (page: AttachedPage) => void>();
  readonly #open = new Map<string, ChromiumWindow>();
  /** The window that the browser has started with, until someone needs one. */
  #firstWindow: Promise<BlankWindow> | undefined;
  #lastId = 0;

  constructor(browser: BrowserProcess, xWindows: XWindows, transfer: LoopbackTransfer) {
    this.#browser = browser;
    this.#xWindows = xWindows;
    this.#transfer = transfer;
    const { pipe } = browser;
    pipe.browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const { targetId, browserContextId, type, url, openerId } = targetInfo;
      const session = pipe.session(sessionId);
      const expected = this.#expected.get(url);
      this.#expected.delete(url);
      if (expected) expected({ targetId, browserContextId, session });
      else if (type === 'page' && !url.startsWith('devtools:')) {
        void this.#refuse(targetId, session, openerId !== undefined);
      } else void letRun(session);
    });
    pipe.browser.on('Target.detachedFromTarget', ({ targetId = '' }) => {
      this.#open.get(targetId)?.handleClosed();
      if (this.#open.delete(targetId) && this.#open.size === 0) this.onAllClosed?.();
    });
    this.#firstWindow = this.#expect(browser.firstWindow);
    void followTargets(pipe.browser);
  }

  async create(options: HostWindowOptions, storage: WindowStorage): Promise<ChromiumWindow> {
    const [page, xWindow] = await this.#takeBlankWindow(storage.profile);
    const { targetId, session } = page;
    const { interception } = storage;
    const window = new ChromiumWindow({
      id: ++this.#lastId,
      targetId,
      session,
      browser: this.#browser.pipe.browser,
      interception,
      transfer: this.#transfer,
      xWindow,
    });
    this.#open.set(targetId, window);
    this.#followFrames(session, window, interception);
    await Promise.all([storage.handlePage(page), window.init(options), followTargets(session)]);
    await letRun(session);
    return window;
  }

  /** Closes every window, without asking it. */
  async closeAll(): Promise<void> {
    await Promise.allSettled([...this.#open.values()].map((window) => window.destroy()));
  }

  #takeBlankWindow(profile: string | undefined): Promise<BlankWindow> {
    if (this.#firstWindow && profile === undefined) {
      const window = this.#firstWindow;
      this.#firstWindow = undefined;
      return window;
    }
    return this.#expect(this.#browser.openWindow(profile));
  }

  #expect(name: string): Promise<BlankWindow> {
    const page = new Promise<AttachedPage>((resolve) => {
      this.#expected.set(blankPage(name), resolve);
    });
    return Promise.all([page, this.#xWindows.find(name)]);
  }

  /** Frames of other sites and workers are attached to on their own, like the page itself. */
  #followFrames(
    parent: DebuggingSession,
    window: ChromiumWindow,
    interception: Interception,
  ): void {
    parent.on('Target.attachedToTarget', async ({ sessionId }) => {
      const session = this.#browser.pipe.session(sessionId);
      this.#followFrames(session, window, interception);
      session.on('Page.windowOpen', ({ url }) => window.handleOpenWindow(url));
      // What a worker doesn't know of these it refuses.
      await Promise.allSettled([
        interception.attach(session),
        session.send('Page.enable'),
        followTargets(session),
      ]);
      await letRun(session);
    });
  }

  /** Closes a window that a page or the browser itself has opened, before it loads anything. */
  async #refuse(targetId: string, session: DebuggingSession, hasOpener: boolean): Promise<void> {
    if (hasOpener) {
      // The opener stands still until the new page runs.
      session.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] }).catch(() => undefined);
      void letRun(session);
    }
    await this.#browser.pipe.browser.send('Target.closeTarget', { targetId });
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
