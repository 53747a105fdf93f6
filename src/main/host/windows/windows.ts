import type { BrowserProcess } from '../browser/browserProcess.ts';
import { blankPage } from '../browser/browserProcess.ts';
import type { DebuggingSession } from '../browser/debuggingPipe.ts';
import type { XWindows } from '../desktop/xWindows.ts';
import type { ChromiumSession } from '../hostSession.ts';
import type { HostWindowOptions } from '../hostTypes.ts';
import { ChromiumWindow } from './chromiumWindow.ts';

interface Page {
  targetId: string;
  session: DebuggingSession;
}

/** Creates the application's windows and knows the open ones. */
export class Windows {
  readonly #browser: BrowserProcess;
  readonly #xWindows: XWindows;
  readonly #mark: string;
  readonly #expected = new Map<string, (page: Page) => void>();
  readonly #open = new Map<string, ChromiumWindow>();
  /** The window that the browser started with, until someone needs one. */
  #firstPage: Promise<Page> | undefined;
  #lastId = 0;
  onAllClosed: (() => void) | undefined;

  constructor(browser: BrowserProcess, xWindows: XWindows, mark: string) {
    this.#browser = browser;
    this.#xWindows = xWindows;
    this.#mark = mark;
    const { pipe } = browser;
    pipe.browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const session = pipe.session(sessionId);
      const expected = this.#expected.get(targetInfo.url);
      this.#expected.delete(targetInfo.url);
      expected?.({ targetId: targetInfo.targetId, session });
      if (!expected) void session.send('Runtime.runIfWaitingForDebugger').catch(() => undefined);
    });
    pipe.browser.on('Target.detachedFromTarget', ({ targetId = '' }) => {
      this.#open.get(targetId)?.handleClosed();
      if (this.#open.delete(targetId) && this.#open.size === 0) this.onAllClosed?.();
    });
    this.#firstPage = this.#expect(mark + 1);
    void pipe.browser.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
    });
  }

  async create(options: HostWindowOptions, storage: ChromiumSession): Promise<ChromiumWindow> {
    const id = ++this.#lastId;
    const name = this.#mark + id;
    const xWindow = this.#xWindows.find(name, { frame: options.frame ?? true });
    let page = this.#firstPage;
    if (!page) {
      page = this.#expect(name);
      this.#browser.openWindow(name, storage.partition);
    }
    this.#firstPage = undefined;
    const { targetId, session } = await page;
    const { interception } = storage;
    const window = new ChromiumWindow({
      id,
      session,
      targetId,
      xWindow: await xWindow,
      browser: this.#browser.pipe.browser,
      interception,
    });
    this.#open.set(targetId, window);
    await interception.attach(session);
    await window.init(options);
    await session.send('Runtime.runIfWaitingForDebugger');
    return window;
  }

  /** Closes every window, without asking it. */
  async closeAll(): Promise<void> {
    await Promise.allSettled([...this.#open.values()].map((window) => window.destroy()));
  }

  #expect(name: string): Promise<Page> {
    return new Promise((resolve) => this.#expected.set(blankPage(name), resolve));
  }
}
