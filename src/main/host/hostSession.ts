import type { DebuggingSession } from './browser/debuggingPipe.ts';
import { SchemeInterception } from './browser/schemeInterception.ts';
import type { HostCookie, HostSession, SchemeHandler } from './hostTypes.ts';

/** A storage partition: a browser profile with cookies, storage and schemes of its own. */
export class ChromiumSession implements HostSession {
  readonly partition: string | undefined;
  readonly interception = new SchemeInterception();
  readonly #browser: DebuggingSession;

  constructor(browser: DebuggingSession, partition?: string) {
    this.#browser = browser;
    this.partition = partition;
  }

  handleScheme(scheme: string, handler: SchemeHandler): boolean {
    if (this.isSchemeHandled(scheme)) return false;
    this.interception.add(scheme, handler);
    return true;
  }

  isSchemeHandled(scheme: string): boolean {
    return this.interception.isHandled(scheme);
  }

  async getCookies(url: string): Promise<HostCookie[]> {
    const { cookies } = await this.#browser.send('Storage.getCookies', {});
    const { hostname } = new URL(url);
    return cookies.filter(({ domain }) => hostname.endsWith(domain.replace(/^\./, '')));
  }

  async setCookie(cookie: HostCookie): Promise<void> {
    await this.#browser.send('Storage.setCookies', { cookies: [cookie] });
  }

  async clearCookies(): Promise<void> {
    await this.#browser.send('Storage.clearCookies', {});
  }

  async clearHttpCache(): Promise<void> {
    throw new Error('Not yet');
  }

  async clearStorage(): Promise<void> {
    throw new Error('Not yet');
  }
}
