/*
 * Keeps values in the storage of another origin by exchanging messages with a hidden iframe.
 * Clients whose frame URL is identical, fragment included, share one iframe, found through a map
 * on globalThis and counted in its data attribute. A request gets an id and goes out through the
 * client's Messager; its promise resolves when a response with that id reaches the message
 * handler. Events travel the same channel and are recognised by a random key. The constructor
 * mounts the frame and destroy() releases it.
 */
import { parseSecureUrl } from '../parseSecureUrl.ts';
import { Messager } from './Messager.ts';

export const FrameMessageType = {
  MOUNT: 'mount',
  UPDATE_SESSION: 'updateSession',
  GET_STORAGE: 'getStorage',
  GET_STORAGE_RESPONSE: 'getStorageResponse',
  SET_STORAGE: 'setStorage',
  SET_STORAGE_RESPONSE: 'setStorageResponse',
  EVENT: 'event',
  ON_EVENT: 'onEvent',
} as const;

export interface StorageOptions {
  /** Tells the frame which page the user is on. */
  emulateSession?: boolean;
  [option: string]: unknown;
}

type Listener = (data: unknown) => void;
type FrameResponse = Record<string, unknown>;

const page = globalThis as { _XDomainStorageFrames_?: Map<string, HTMLIFrameElement> };
/** The requests of all clients, by their id. */
const waiters = new Map<number, (response: FrameResponse) => void>();
/**
 * Ids count across all clients because each client of a shared frame hears all its responses. With
 * a counter per client, two clients would both have a request 1 and could take each other's
 * response.
 */
let lastRequestId = 0;

const defaultOptions: StorageOptions = { emulateSession: false };
const sessionEvents = ['mousedown', 'touchstart', 'beforeunload'];

/** Whether this page may store anything. Frames of other sites can't where the browser forbids it. */
export const isStorageAvailable = ((): boolean => {
  const key = '__storage_test__';
  // Merely touching localStorage can throw, so the whole probe is inside the try. It runs once,
  // when the module loads.
  try {
    localStorage.setItem(key, key);
    const isKept = localStorage.getItem(key) === key;
    localStorage.removeItem(key);
    return isKept;
  } catch {
    return false;
  }
})();

/**
 * The fragment is cut off, so clients made before and after a mere hash change still get the same
 * frame URL.
 */
const getPageUrl = () => location.href.split('#', 1)[0] ?? '';

/** Values that all pages with the same hidden frame share, in the storage of the frame's origin. */
export class XDomainStorage {
  readonly #url: string = '';
  readonly #frame: HTMLIFrameElement | undefined;
  readonly #channel: Messager | undefined;
  readonly #seenEvents = new Set<unknown>();
  readonly #updateSession: (() => void) | undefined;
  #listeners: { type: string; callback: Listener }[] = [];

  /** `frameURL` is the frame's page; it has to be a secure URL. */
  constructor(frameURL: string, options: StorageOptions = {}) {
    // After this or the next return the client has no channel: requests reject, dispatchEvent()
    // does nothing and destroy() has no frame to release.
    if (!isStorageAvailable) return;
    const url = parseSecureUrl(frameURL);
    if (!url) return;
    const allOptions = { ...defaultOptions, ...options };
    const parameters = {
      options: allOptions,
      url: getPageUrl(),
      navigationTime: Math.round(performance.timeOrigin),
    };
    // A fragment in the given URL gives way to the parameters, which the browser doesn't send to
    // the server. They are part of the sharing key: a client with emulateSession and one without
    // get two frames.
    url.hash = '';
    this.#url = `${url.href}#${encodeURIComponent(JSON.stringify(parameters))}`;
    this.#frame = mountFrame(this.#url);
    // An iframe has a window only while it is in a document, so this has to follow mountFrame.
    const target = this.#frame.contentWindow;
    if (!target) return;
    const channel = new Messager(window, target, url.origin);
    channel.onmessage = (message) => this.#handle(message);
    this.#channel = channel;
    if (allOptions.emulateSession) {
      const update = () =>
        channel.post({ type: FrameMessageType.UPDATE_SESSION, url: getPageUrl() });
      this.#updateSession = update;
      // Capturing sees the events even where a handler of the page stops them from bubbling, and a
      // passive listener can't hold up scrolling.
      for (const name of sessionEvents) {
        window.addEventListener(name, update, { capture: true, passive: true });
      }
    }
    // Forced, since a client that joins a loaded frame may have missed the message that would mark
    // its channel as ready.
    channel.post({ type: FrameMessageType.MOUNT }, true);
  }

  async getItem(key: string): Promise<unknown> {
    const { value } = await this.#request(
      { type: FrameMessageType.GET_STORAGE, key },
      FrameMessageType.GET_STORAGE_RESPONSE,
    );
    // A response without a value becomes the text "undefined", which is not JSON, so reading such
    // a key rejects with a SyntaxError.
    return JSON.parse(String(value));
  }

  async setItem(key: string, value: unknown, session = false): Promise<void> {
    await this.#request(
      { type: FrameMessageType.SET_STORAGE, key, session, value: JSON.stringify(value) },
      FrameMessageType.SET_STORAGE_RESPONSE,
    );
  }

  removeItem(key: string, session = false): Promise<void> {
    // JSON.stringify(undefined) is undefined, and Messager's own stringify then drops the field,
    // so the frame gets a write without a value.
    return this.setItem(key, undefined, session);
  }

  addEventListener(type: string, callback: Listener): void {
    this.#listeners.push({ type, callback });
  }

  /** Without a callback, removes all listeners of that type. */
  removeEventListener(type: string, callback?: Listener): void {
    // A new array lets a listener remove itself while #handle still loops over the old one,
    // without another being skipped.
    this.#listeners = this.#listeners.filter(
      (one) => one.type !== type || (callback !== undefined && one.callback !== callback),
    );
  }

  /** Tells every page with this frame; with `ignoreSelf`, not the listeners of this client. */
  dispatchEvent(event: string, data: unknown, ignoreSelf = false): void {
    const key = Math.random();
    if (ignoreSelf) this.#seenEvents.add(key);
    this.#channel?.post({ type: FrameMessageType.EVENT, event, data, key });
  }

  destroy(): void {
    if (this.#frame) releaseFrame(this.#url, this.#frame);
    if (this.#updateSession) {
      for (const name of sessionEvents) {
        // Removal compares only the capture flag, so `true` matches the options used for adding.
        window.removeEventListener(name, this.#updateSession, true);
      }
    }
    this.#channel?.destroy();
  }

  /**
   * Rejects at once without a channel, but sets no time limit: without a response the promise
   * stays pending, which is why surveyStore.ts races it against a timer.
   */
  #request(message: Record<string, unknown>, responseType: string): Promise<FrameResponse> {
    return new Promise((resolve, reject) => {
      if (!this.#channel) return reject(new Error('This page has no storage frame.'));
      const id = ++lastRequestId;
      this.#channel.post({ ...message, id });
      // Registering after the post is early enough, as messages between windows are delivered
      // asynchronously.
      waiters.set(id, (response) => {
        if (response.type === responseType) resolve(response);
      });
    });
  }

  #handle(message: FrameResponse): void {
    const { type, id, event, data, key } = message;
    switch (type) {
      case FrameMessageType.GET_STORAGE_RESPONSE:
      case FrameMessageType.SET_STORAGE_RESPONSE: {
        // Whichever client handles the response first settles it, even if another client asked;
        // the others then find no waiter.
        const settle = waiters.get(Number(id));
        waiters.delete(Number(id));
        settle?.(message);
        return;
      }
      case FrameMessageType.ON_EVENT:
        if (this.#seenEvents.has(key)) return;
        this.#seenEvents.add(key);
        for (const listener of this.#listeners) {
          if (listener.type === event) listener.callback(data);
        }
    }
  }
}

/** Clients with the same URL share a frame, which counts them. */
function mountFrame(url: string): HTMLIFrameElement {
  page._XDomainStorageFrames_ ??= new Map();
  const frames = page._XDomainStorageFrames_;
  const mounted = frames.get(url);
  if (mounted) {
    mounted.dataset.count = String(Number(mounted.dataset.count) + 1);
    return mounted;
  }
  const frame = document.createElement('iframe');
  frame.src = url;
  frame.style.display = 'none';
  frame.dataset.count = '1';
  frame.dataset.vintorIgnored = '';
  document.body.append(frame);
  frames.set(url, frame);
  return frame;
}

/**
 * With a count of 2 the frame stays and the count becomes 1; the next release removes it. The map
 * entry has to go too, or a later client would get a detached frame. Each client may release only
 * once, since a second call would use up another client's share.
 */
function releaseFrame(url: string, frame: HTMLIFrameElement): void {
  const count = Number(frame.dataset.count);
  if (count > 1) {
    frame.dataset.count = String(count - 1);
    return;
  }
  frame.remove();
  page._XDomainStorageFrames_?.delete(url);
}
