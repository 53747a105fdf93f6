/*
 * Binds one storage partition to the browser context that holds its data. Cookie and permission
 * commands go to the browser itself over the shared pipe, while clearing the cache or storage runs
 * through a hidden page. Each of these commands carries the context id that `handlePage` stores,
 * so they reach the partition's own data only after a page has been attached. Schemes and their
 * handlers live in the interception object, which also supplies the origins that get permissions.
 */
import type { Protocol } from 'devtools-protocol';
import type { DebuggingPipe } from './browser/debuggingPipe.ts';
import { withHiddenPage } from './browser/hiddenPage.ts';
import { Interception } from './browser/interception.ts';
import type { LoopbackTransfer } from './browser/loopbackTransfer.ts';
import type { HostCookie, HostSession, SchemeHandler } from './hostTypes.ts';
import type { AttachedPage, WindowStorage } from './windows/windows.ts';

/** What pages of the application may do without asking the person. */
const permissions = [
  'clipboard-read',
  'clipboard-write',
  'notifications',
  // The mail service may stand in the company's own network; large contents come over loopback.
  'local-network',
  'loopback-network',
  'local-network-access',
];

/** A storage partition: a browser profile with cookies, storage and schemes of its own. */
export class ChromiumSession implements HostSession, WindowStorage {
  readonly partition: string | undefined;
  readonly interception: Interception;
  readonly #pipe: DebuggingPipe;
  /**
   * Undefined until `handlePage` has run; commands sent before that name no context.
   */
  #browserContextId: string | undefined;

  constructor(pipe: DebuggingPipe, transfer: LoopbackTransfer, partition?: string) {
    this.#pipe = pipe;
    this.partition = partition;
    this.interception = new Interception(transfer);
  }

  get profile(): string | undefined {
    return this.partition;
  }

  /**
   * Grants every permission to every origin known at this moment. A scheme added later gets its
   * permissions at the next call. Each command catches its own failure, so one unknown name
   * neither rejects the whole nor stops the others.
   */
  async handlePage({ browserContextId }: AttachedPage): Promise<void> {
    this.#browserContextId = browserContextId;
    await Promise.all(
      this.interception.origins.flatMap((origin) =>
        permissions.map((name) =>
          this.#pipe.browser
            .send('Browser.setPermission', {
              permission: { name },
              setting: 'granted',
              origin,
              browserContextId,
            })
            // Versions of Chromium differ in the names they know.
            .catch(() => undefined),
        ),
      ),
    );
  }

  handleScheme(scheme: string, handler: SchemeHandler): boolean {
    // The first handler stays in place; a second one for the same scheme changes nothing.
    if (this.isSchemeHandled(scheme)) return false;
    this.interception.add(scheme, handler);
    return true;
  }

  isSchemeHandled(scheme: string): boolean {
    return this.interception.isHandled(scheme);
  }

  /**
   * Fetches all cookies of the context and picks those for the URL here. A domain with a leading
   * dot also covers subdomains: for "mail.example.org", ".mail.example.org" ends with
   * ".example.org" and matches, whereas ".myexample.org" does not. An invalid URL makes the call
   * reject.
   */
  async getCookies(url: string): Promise<HostCookie[]> {
    const { cookies } = await this.#pipe.browser.send('Storage.getCookies', this.#context);
    const { hostname, pathname, protocol } = new URL(url);
    return cookies.filter(
      ({ domain, path, secure }) =>
        (domain === hostname || (domain.startsWith('.') && `.${hostname}`.endsWith(domain))) &&
        pathname.startsWith(path) &&
        (!secure || protocol === 'https:'),
    );
  }

  async setCookie(cookie: HostCookie): Promise<void> {
    await this.#pipe.browser.send('Storage.setCookies', { ...this.#context, cookies: [cookie] });
  }

  async clearCookies(): Promise<void> {
    await this.#pipe.browser.send('Storage.clearCookies', this.#context);
  }

  async clearHttpCache(): Promise<void> {
    // The command belongs to a page's protocol domain, not the browser's, so a page in the same
    // context has to carry it.
    await withHiddenPage(this.#pipe, this.#browserContextId, (page) =>
      page.send('Network.clearBrowserCache'),
    );
  }

  async clearStorage({ keepIndexedDb = false } = {}): Promise<void> {
    // Every kind named here is deleted even when IndexedDB is kept; IndexedDB is absent from the
    // list for that reason. The protocol takes the kinds as one comma-separated string, which
    // `join()` yields.
    const kinds: Protocol.Storage.StorageType[] = [
      'cookies',
      'file_systems',
      'local_storage',
      'shader_cache',
      'websql',
      'service_workers',
      'cache_storage',
    ];
    await withHiddenPage(this.#pipe, this.#browserContextId, (page) =>
      page.send('Storage.clearDataForOrigin', {
        origin: '*',
        storageTypes: keepIndexedDb ? kinds.join() : 'all',
      }),
    );
  }

  /**
   * Built anew at each use, so that an id stored later by `handlePage` takes effect.
   */
  get #context() {
    return { browserContextId: this.#browserContextId };
  }
}
