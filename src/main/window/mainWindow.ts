import { join } from 'node:path';
import { customConfiguration } from '#common/customConfig/index.ts';
import type { HostSession, HostWindow, SpellCheckSettings } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import type { SecureWindowFactory } from './createSecureWindow.ts';
import { homePageSize } from './homePageSize.ts';
import { getPageUrl, type PageName } from './pageUrl.ts';

/** What the main window shows. */
export const MainWindowPageType = {
  HomePage: 0,
  Login: 1,
  Logining: 2,
  LoginFailed: 3,
  CustomLogin: 4,
} as const;
export type MainWindowPageType = (typeof MainWindowPageType)[keyof typeof MainWindowPageType];

export interface WindowSize {
  width: number;
  height: number;
}

/** Also that of other windows in which a user signs in. */
export const loginWindowSize: WindowSize = customConfiguration.loginWindowSize ?? {
  width: 400,
  height: 600,
};

const pages: Readonly<Record<MainWindowPageType, { name: PageName; fragment?: string }>> = {
  [MainWindowPageType.HomePage]: { name: 'index' },
  [MainWindowPageType.Login]: { name: 'loginV2' },
  [MainWindowPageType.Logining]: { name: 'login', fragment: 'logining' },
  [MainWindowPageType.LoginFailed]: { name: 'login', fragment: 'loginFailed' },
  [MainWindowPageType.CustomLogin]: { name: 'customLogin' },
};

const logger = getLogger('main.window.mainwindow');

/** The window that a user works in; sign-in and home page take turns in it. */
export class MainWindow {
  /** The user has agreed to quit, so closing the window asks nothing more. */
  willQuit = false;
  /** When the window last gained focus, in epoch milliseconds. */
  lastFocusTime: number | undefined;
  readonly #applicationPath: string;
  readonly #createWindow: SecureWindowFactory;
  readonly #session: HostSession;
  readonly #title: string;
  readonly #opened = Promise.withResolvers<HostWindow>();
  #window: HostWindow | undefined;
  #hasRendered = false;
  #currentType: MainWindowPageType | undefined;

  constructor(options: {
    createWindow: SecureWindowFactory;
    /** The storage partition of the window. */
    session: HostSession;
    title: string;
    applicationPath: string;
  }) {
    this.#applicationPath = options.applicationPath;
    this.#createWindow = options.createWindow;
    this.#session = options.session;
    this.#title = options.title;
  }

  /** Creates the window, hidden, and as large as most starts need it. */
  async init(): Promise<void> {
    const window = await this.#createWindow(
      { ...homePageSize, title: this.#title, frame: false },
      { bridge: true },
    );
    window.on('readyToShow', () => {
      this.#hasRendered = true;
      void this.show();
    });
    window.on('focus', () => {
      this.lastFocusTime = Date.now();
      void this.showNormalOverlayIcon();
    });
    window.on('blur', () => {
      if (this.lastFocusTime) logger.debug(`focused for ${Date.now() - this.lastFocusTime} ms`);
    });
    this.#window = window;
    this.#opened.resolve(window);
  }

  /** Resolves to the window itself as soon as the browser has opened it. */
  get opened(): Promise<HostWindow> {
    return this.#opened.promise;
  }

  /** Swaps the page, with the window's size and place. */
  async openWithType(
    type: MainWindowPageType,
    params: Readonly<Record<string, string>>,
  ): Promise<void> {
    const window = await this.opened;
    logger.debug(`openWithType: ${type}`);
    this.#currentType = type;
    const { width, height } = type === MainWindowPageType.HomePage ? homePageSize : loginWindowSize;
    const placed = window.setSize(width, height).then(() => window.center());
    const { name, fragment } = pages[type];
    const url = getPageUrl(name);
    for (const [key, value] of Object.entries(params)) url.searchParams.set(key, value);
    if (fragment) url.hash = fragment;
    if (type === MainWindowPageType.HomePage) await window.clearHistory();
    await Promise.all([window.loadUrl(url.href), placed]);
  }

  /** The page type last opened, for work that ends after the user may have moved on. */
  getCurrentType(): MainWindowPageType | undefined {
    return this.#currentType;
  }

  /** Before its first page has rendered, the window has nothing to show, and appears by itself. */
  async show(): Promise<void> {
    const window = this.#window;
    if (!window || window.isDestroyed || !this.#hasRendered) return;
    if (await window.isMinimized()) await window.restore();
    await window.show();
  }

  /** Marks the taskbar button until the window is focused. */
  async showNewMailOverlayIcon(): Promise<void> {
    if (this.#window?.isFocused()) return;
    const path = join(this.#applicationPath, 'resources/win32/newMail.png');
    await this.#window?.setOverlayIcon({ path, description: 'Normal' });
  }

  async showNormalOverlayIcon(): Promise<void> {
    await this.#window?.setOverlayIcon();
  }

  /** Languages that the spell checker does not offer are dropped. */
  initilizeSpellCheck({ enabled, languages }: SpellCheckSettings): void {
    const offered = this.#session.getSpellCheckLanguages();
    const possible = languages?.filter((language) => offered.includes(language));
    if (possible)
      logger.debug(`[initilizeSpellCheck] possibleLanguages: ${JSON.stringify(possible)}`);
    this.#session.setSpellCheck({ enabled, ...(possible && { languages: possible }) });
  }

  /** Forgets what the window's pages have stored; what can't be cleared stays. */
  async cleanSession(options: { keepIndexedDb?: boolean } = {}): Promise<void> {
    if (!this.#window) return;
    await Promise.allSettled([this.#session.clearHttpCache(), this.#session.clearStorage(options)]);
  }

  /** The window itself, as the parent of message boxes and dialogs. */
  getHostWindow(): HostWindow {
    if (!this.#window) throw new Error('The main window is asked for before it is created');
    return this.#window;
  }
}
