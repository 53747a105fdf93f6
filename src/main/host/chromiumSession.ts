import { join } from 'node:path';
import type { Protocol } from 'devtools-protocol';
import type { DebuggingSession } from './browser/debuggingPipe.ts';
import { Interception } from './browser/interception.ts';
import type { LoopbackTransfer } from './browser/loopbackTransfer.ts';
import { firstProfile } from './browser/profile.ts';
import { listSpellCheckLanguages, writeSpellCheck } from './browser/spellCheck.ts';
import type {
  HostCookie,
  HostSession,
  RequestHook,
  SchemeHandler,
  SchemeResponse,
  SpellCheckSettings,
} from './hostTypes.ts';
import type { WindowStorage } from './windows/windows.ts';

const allButIndexedDb: readonly Protocol.Storage.StorageType[] = [
  'cookies',
  'file_systems',
  'local_storage',
  'shader_cache',
  'websql',
  'service_workers',
  'cache_storage',
];

/** Reaches the storage of a profile through one of its pages. */
type FindPage = (profile: string) => Promise<DebuggingSession>;

/** A storage partition: a browser profile with cookies, storage and schemes of its own. */
export class ChromiumSession implements HostSession, WindowStorage {
  readonly partition: string | undefined;
  readonly profile: string;
  readonly interception: Interception;
  readonly #findPage: FindPage;
  readonly #dataFolder: string;

  constructor(
    findPage: FindPage,
    transfer: LoopbackTransfer,
    dataFolder: string,
    partition?: string,
  ) {
    this.#dataFolder = dataFolder;
    this.#findPage = findPage;
    this.partition = partition;
    this.profile = partition ?? firstProfile;
    this.interception = new Interception(transfer);
  }

  handleScheme(scheme: string, handler: SchemeHandler): boolean {
    if (this.isSchemeHandled(scheme)) return false;
    this.interception.add(scheme, handler);
    return true;
  }

  isSchemeHandled(scheme: string): boolean {
    return this.interception.isHandled(scheme);
  }

  requestScheme(url: string): Promise<SchemeResponse> {
    return this.interception.request(url);
  }

  setRequestHook(hook: RequestHook): void {
    this.interception.setHook(hook);
  }

  async getCookies(url?: string): Promise<HostCookie[]> {
    const page = await this.#findPage(this.profile);
    const { cookies } = await (url === undefined
      ? // `Storage.getCookies` can return those of another profile.
        page.send('Network.getAllCookies')
      : page.send('Network.getCookies', { urls: [url] }));
    return cookies.map(({ name, value, domain, path, httpOnly, secure, sameSite, ...cookie }) => ({
      name,
      value,
      domain,
      path,
      httpOnly,
      secure,
      ...(sameSite && { sameSite }),
      ...(!cookie.session && { expires: cookie.expires }),
    }));
  }

  async setCookie(cookie: HostCookie): Promise<void> {
    const page = await this.#findPage(this.profile);
    await page.send('Network.setCookies', { cookies: [cookie] });
  }

  async removeCookie({ name, domain, path }: HostCookie): Promise<void> {
    const page = await this.#findPage(this.profile);
    await page.send('Network.deleteCookies', { name, domain, path });
  }

  async clearCookies(): Promise<void> {
    const page = await this.#findPage(this.profile);
    await page.send('Network.clearBrowserCookies');
  }

  async clearHttpCache(): Promise<void> {
    const page = await this.#findPage(this.profile);
    await page.send('Network.clearBrowserCache');
  }

  getSpellCheckLanguages(): string[] {
    return listSpellCheckLanguages(this.#dataFolder);
  }

  setSpellCheck(settings: SpellCheckSettings): void {
    writeSpellCheck(join(this.#dataFolder, this.profile), settings);
  }

  async clearStorage({ keepIndexedDb = false } = {}): Promise<void> {
    const page = await this.#findPage(this.profile);
    const storageTypes = keepIndexedDb ? allButIndexedDb.join() : 'all';
    await page.send('Storage.clearDataForOrigin', { origin: '*', storageTypes });
  }
}
