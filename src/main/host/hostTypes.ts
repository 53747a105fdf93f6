import type { Readable } from 'node:stream';

/**
 * What the main process needs from the desktop it runs on: windows, storage partitions, schemes,
 * dialogs, and the life of the process. Everything that knows Chromium stays behind these types.
 */
export interface DesktopHost {
  readonly app: HostApp;
  readonly dialogs: HostDialogs;
  readonly clipboard: HostClipboard;
  readonly power: HostPower;
  readonly network: HostNetwork;
  readonly transfers: HostTransfers;
  /** Creates a hidden window. It shows nothing until `loadUrl` and `show`. */
  createWindow(options: HostWindowOptions): Promise<HostWindow>;
  /** The open windows. */
  listWindows(): HostWindow[];
  onWindowCreated(listener: (window: HostWindow) => void): Unsubscribe;
  /** The process behind all windows ended by itself; the application quits. */
  onBrowserCrashed(listener: (reason: string) => void): Unsubscribe;
  /** The storage partition of that name; without a name, the application's own. */
  session(partition?: string): HostSession;
  /** Opens a URL in the system's browser, or a file with its program. */
  openExternal(url: string): Promise<void>;
  /** Resolves to nothing where the desktop shows no notifications. */
  showNotification(options: HostNotificationOptions): Promise<HostNotification | undefined>;
  /** Creates a tray icon from an image file. It appears once the desktop has a tray. */
  createTray(image: string): HostTray;
  /**
   * Changes the language of system dialogs to one such as "fr_FR", and labels the context menu of text
   * fields and selections in all windows. The browser's own print dialog follows at the next start.
   */
  setLanguage(language: string, pageLabels: PageLabels): void;
  /** Only Windows and macOS capture crashes of the process itself. */
  readonly crashCapture?: HostCrashCapture;
  /** Only macOS has a dock. */
  readonly dock?: { setBadge(text: string): void };
  /** Only macOS and Windows start applications at login on their request. */
  readonly loginItem?: { getOpenAtLogin(): boolean; setOpenAtLogin(isOn: boolean): void };
}

/** Carries files of any size from pages to this process. */
export interface HostTransfers {
  /** Returns a URL to which a page can post one file. Without a response, its request fails. */
  receive(take: (file: ReceivedFile) => Promise<TransferResponse>): string;
  /** Gives back the bytes of a page's call, which nobody may read any more, for those of later calls. */
  reuse(bytes: Uint8Array): void;
}

export interface ReceivedFile {
  content: Readable;
  /** In bytes. */
  size: number;
  /** Aborted when the page cancels its request, or goes away. */
  signal: AbortSignal;
}

export interface TransferResponse {
  status: number;
  text: string;
}

export interface HostCrashCapture {
  dumpsPath: string;
  start(options: { uploadToServer: boolean; ignoreSystemCrashHandler: boolean }): void;
}

export interface SpellCheckSettings {
  enabled: boolean;
  languages?: readonly string[];
}

export type EditCommand = 'cut' | 'copy' | 'paste';
/** What the host itself shows in pages: the menu of text fields, and why a web page is missing. */
export type PageLabels = Readonly<Record<EditCommand | 'loadFailed' | 'retry' | 'close', string>>;

export interface HostMenuItem {
  type?: 'normal' | 'separator';
  /** Identifies the item to a page that renders the menu. */
  key?: string;
  label?: string;
  click?: () => void;
  submenu?: readonly HostMenuItem[];
}

export interface HostTray {
  /** Whether a panel really shows the icon; many desktops have none that does. */
  readonly isShown: boolean;
  readonly isDestroyed: boolean;
  setMenu(items: readonly HostMenuItem[]): void;
  /** Lines after the first are shown as details. */
  setToolTip(text: string): void;
  /** The text beside the icon, on macOS. */
  setTitle(text: string): void;
  destroy(): void;
  on<Name extends keyof HostTrayEvents>(name: Name, listener: HostTrayEvents[Name]): Unsubscribe;
}

export interface HostTrayEvents {
  click: (position: { x: number; y: number }) => void;
  rightClick: (position: { x: number; y: number }) => void;
  shownChanged: (isShown: boolean) => void;
}

export interface HostApp {
  readonly paths: HostPaths;
  readonly version: string;
  /** The command line without runtime and script. */
  readonly arguments: readonly string[];
  /** The system's languages as tags ("en-GB"), the preferred one first. */
  readonly preferredSystemLanguages: readonly string[];
  readonly isQuitting: boolean;
  /**
   * Runs the `beforeQuit` listeners, closes all windows without asking them, runs the `onQuit`
   * listeners, then ends the process.
   */
  quit(): Promise<void>;
  /** Ends the process at once, without listeners. */
  exit(code: number): never;
  /**
   * Starts the application again once this process has ended: with the given arguments or, as it has
   * opened the files and links that it was started with, with its switches only.
   */
  relaunch(args?: readonly string[]): void;
  /** Runs on an orderly end while the windows are still open; what it returns is awaited. */
  beforeQuit(listener: () => void | Promise<void>): Unsubscribe;
  /** Runs on an orderly end once the windows have closed; what it returns is awaited. */
  onQuit(listener: () => void | Promise<void>): Unsubscribe;
  /** Arguments and working directory of a later start, which has handed over and ended. */
  onSecondInstance(
    listener: (args: readonly string[], workingDirectory: string) => void,
  ): Unsubscribe;
  /** Makes this application the one that the system starts for URLs of a scheme. */
  setAsDefaultProtocolClient(scheme: string): Promise<boolean>;
}

export interface HostPaths {
  /** The application's own folder, which holds `dist` and `resources`. */
  readonly app: string;
  readonly home: string;
  /** Where programs of this user keep their data. */
  readonly appData: string;
  /** Where this application keeps its data, unless the user moved it. */
  readonly userData: string;
  readonly logs: string;
  readonly temp: string;
  readonly downloads: string;
}

export interface HostWindowOptions {
  width: number;
  height: number;
  title: string;
  /** False: the page renders its own title bar. */
  frame?: boolean;
  resizable?: boolean;
  minimizable?: boolean;
  maximizable?: boolean;
  fullscreenable?: boolean;
  backgroundColor?: string;
  parent?: HostWindow;
  /** Storage partition; the application's own when absent. */
  partition?: string;
  /**
   * The text of a function, "(messages) => …". It runs in the main frame of the application's own
   * pages before their scripts and gets the page's end of the message channels (`PageMessages`).
   * Windows without it cannot reach the main process.
   */
  startScript?: string;
}

export interface HostWindow {
  /** Numbers the windows of this process; never used twice. */
  readonly id: number;
  readonly isDestroyed: boolean;
  readonly messages: HostWindowMessages;
  /**
   * Loads a URL; one of an application scheme is handled by its handler. Ends when the document is
   * complete, without waiting for its pictures. A failure carries the browser's `code`, such as
   * "ERR_ABORTED".
   */
  loadUrl(url: string): Promise<void>;
  reload(): Promise<void>;
  show(): Promise<void>;
  hide(): Promise<void>;
  focus(): Promise<void>;
  minimize(): Promise<void>;
  maximize(): Promise<void>;
  unmaximize(): Promise<void>;
  restore(): Promise<void>;
  isMinimized(): Promise<boolean>;
  isMaximized(): Promise<boolean>;
  isVisible(): boolean;
  isFocused(): boolean;
  setSize(width: number, height: number): Promise<void>;
  center(): Promise<void>;
  setTitle(title: string): Promise<void>;
  clearHistory(): Promise<void>;
  /** Asks the window to close; a `close` listener that returns false keeps it open. */
  close(): Promise<void>;
  destroy(): Promise<void>;
  /** Opens the print dialog. */
  print(): Promise<void>;
  /** Keeps the window out of screen captures; false where the system can't, as on Linux. */
  setContentProtection(enabled: boolean): Promise<boolean>;
  /** Marks the window's taskbar button, on Windows; without an icon it removes the mark. */
  setOverlayIcon(icon?: { path: string; description: string }): Promise<void>;
  on<Name extends keyof HostWindowEvents>(
    name: Name,
    listener: HostWindowEvents[Name],
  ): Unsubscribe;
}

export interface HostWindowEvents {
  /** The first page has rendered, so that showing the window shows no blank. */
  readyToShow: () => void;
  focus: () => void;
  blur: () => void;
  maximize: () => void;
  unmaximize: () => void;
  /** False keeps the window open. */
  close: () => boolean | undefined;
  closed: () => void;
  /**
   * The page wants to go to another URL in its main frame, or a server leads there; false refuses.
   * URLs of the application's own schemes and "mailto" come here as well, and lead nowhere else.
   */
  navigate: (url: string) => boolean;
  /** A page wants a window of its own; the host opens none by itself. */
  openWindow: (url: string) => void;
  /** The page's process ended by itself: it "crashed", or was "killed", by the signal `exitCode`. */
  crashed: (reason: string, exitCode: number) => void;
  /** The visible page has not responded for some seconds, and then did after all. */
  unresponsive: () => void;
  responsive: () => void;
  /** An exception or a rejection that the page did not catch, with its stack. */
  pageError: (description: string) => void;
  /** A script that the application's page begins with did not load, so the page stays empty. */
  scriptMissing: (url: string) => void;
  /** The start script failed, so the page can't reach the main process. */
  startScriptFailed: (description: string) => void;
  /** What a page of the application writes to its console. */
  consoleMessage: (level: string, text: string) => void;
  /** A page did not load, for the browser's reason, such as "ERR_NAME_NOT_RESOLVED". */
  loadFailed: (code: string, url: string) => void;
  /** The window shows a new document, or the same one reloaded. */
  pageChanged: (url: string) => void;
}

/** The message channels of one window, handled for the main frame of application pages only. */
export interface HostWindowMessages {
  /** Handles calls of a channel; what it returns or throws settles the page's call. */
  handle(channel: string, handler: (event: HostMessageEvent, ...args: unknown[]) => unknown): void;
  /** Sends to the page's listeners of a channel; nothing where no page listens. */
  send(channel: string, ...args: unknown[]): void;
}

export interface HostMessageEvent {
  readonly sender: HostWindow;
  /** The calling page's URL. */
  readonly url: string;
}

/**
 * The page's end of the channels, which the start script finds as its one argument. Arguments and
 * responses are plain data and byte arrays.
 */
export interface PageMessages {
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  on(channel: string, listener: (...args: unknown[]) => void): Unsubscribe;
}

export interface HostSession {
  readonly partition: string | undefined;
  /** Handles the requests of an application scheme; a second handler for a scheme is refused. */
  handleScheme(scheme: string, handler: SchemeHandler): boolean;
  isSchemeHandled(scheme: string): boolean;
  /** Replaces the session's hook. It sees no requests made by frames that show web pages. */
  setRequestHook(hook: RequestHook): void;
  /** What an image in a page would get for a URL of an application scheme. */
  requestScheme(url: string): Promise<SchemeResponse>;
  /** The cookies that are sent to a URL, or all. */
  getCookies(url?: string): Promise<HostCookie[]>;
  setCookie(cookie: HostCookie): Promise<void>;
  /** Removes a cookie that `getCookies` has returned. */
  removeCookie(cookie: HostCookie): Promise<void>;
  clearCookies(): Promise<void>;
  clearHttpCache(): Promise<void>;
  clearStorage(options?: { keepIndexedDb?: boolean }): Promise<void>;
  getSpellCheckLanguages(): string[];
  /** Applies from the next start: the browser reads its settings only then. */
  setSpellCheck(settings: SpellCheckSettings): void;
}

export type ResourceType = 'document' | 'image' | 'other';

/** Changes or cancels web requests and their responses. */
export interface RequestHook {
  /** With "*" as wildcard. Keep them narrow, as matching requests wait for the main process. */
  urlPatterns: readonly string[];
  /** Whether `onRequest` sees every picture, font and video that a page loads from the web. */
  includesMedia: boolean;
  /** May also be called for documents that match no pattern. */
  onRequest(request: HookedRequest): Promise<RequestDecision>;
  onResponse(
    request: Omit<HookedRequest, 'requestHeaders'> & { statusCode: number },
    headers: HookedResponseHeaders,
  ): Promise<ResponseDecision>;
}

export interface HookedRequest {
  url: string;
  method: string;
  resourceType: ResourceType;
  requestHeaders: Readonly<Record<string, string>>;
}

/** Names arrive in lower case. */
export type HookedResponseHeaders = Readonly<
  Record<string, string | readonly string[] | undefined>
>;

export type RequestDecision = undefined | { cancel: true } | Pick<HookedRequest, 'requestHeaders'>;
export type ResponseDecision =
  undefined | { cancel: true } | { responseHeaders: HookedResponseHeaders };

export type SchemeHandler = (request: SchemeRequest) => Promise<SchemeResponse> | SchemeResponse;

export interface SchemeRequest {
  /** The URL in the scheme's own form, "corvanedesktopres://dist/index.js". */
  readonly url: string;
  readonly method: string;
  readonly headers: Readonly<Record<string, string>>;
  /** A navigation or a script's request of the page itself; not an image or a frame in it. */
  readonly isPageAction: boolean;
  readonly resourceType: ResourceType;
}

/**
 * A file of the application, bytes, a stream, another URL, or a refusal that the page sees as a
 * network error. The browser keeps copies of files on the disk, so they must hold nothing private.
 */
export type SchemeResponse =
  | { file: string }
  | { body: Uint8Array | string; contentType: string; status?: number }
  | { stream: Readable; contentType?: string }
  | { redirect: string }
  | { refused: true };

export interface HostCookie {
  name: string;
  value: string;
  domain: string;
  path: string;
  expires?: number;
  httpOnly?: boolean;
  secure?: boolean;
  sameSite?: 'Strict' | 'Lax' | 'None';
}

export interface HostDialogs {
  /** The index of the button that was pressed; `cancelId` when the box was closed. */
  showMessageBox(options: MessageBoxOptions): Promise<number>;
  /** The chosen paths; none when the user cancelled. */
  showOpenDialog(options: OpenDialogOptions): Promise<string[]>;
  /** The chosen path; absent when the user cancelled. */
  showSaveDialog(options: SaveDialogOptions): Promise<string | undefined>;
}

export interface MessageBoxOptions {
  parent?: HostWindow;
  type?: 'info' | 'warning' | 'error' | 'question';
  title: string;
  message: string;
  buttons: readonly string[];
  /** The button that the Enter key presses; the first one when absent. */
  defaultId?: number;
  /** The button that closing the box stands for; the last one when absent. */
  cancelId?: number;
}

export interface OpenDialogOptions {
  parent?: HostWindow;
  title: string;
  buttonLabel?: string;
  defaultPath?: string;
  directory?: boolean;
  multiple?: boolean;
  filters?: readonly FileFilter[];
}

export interface SaveDialogOptions {
  parent?: HostWindow;
  title: string;
  defaultPath?: string;
  filters?: readonly FileFilter[];
}

export interface FileFilter {
  name: string;
  extensions: readonly string[];
}

export interface HostClipboard {
  /** The formats that the content comes in. */
  formats(): Promise<string[]>;
  /** The content of a format ("text/plain", "text/html", "image/png"); absent when it has none. */
  read(format: string): Promise<Uint8Array | undefined>;
  /** Replaces the content by all given formats together. */
  write(formats: Readonly<Record<string, string | Uint8Array>>): Promise<void>;
}

export interface HostPower {
  onResume(listener: () => void): Unsubscribe;
  onSuspend(listener: () => void): Unsubscribe;
}

export interface HostNetwork {
  isOnline(): boolean;
  onChange(listener: (online: boolean) => void): Unsubscribe;
}

export interface HostNotificationOptions {
  title: string;
  body: string;
  actions?: readonly { id: string; label: string }[];
  onClick?: () => void;
  onAction?: (id: string) => void;
  onClose?: () => void;
  /** A toast document, which Windows shows in place of all this; presses start its URLs. */
  toastXml?: string;
}

export interface HostNotification {
  close(): void;
}

export type Unsubscribe = () => void;
