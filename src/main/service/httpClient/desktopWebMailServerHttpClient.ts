import {
  serviceUrl,
  type WebMailServerHttpClientSettings,
  WebMailServerHttpClientWithAccessToken,
} from 'corvane-httpclient';
import { Cookie, CookieJar } from 'tough-cookie';
import { type CookieSession, copyCookiesToSession } from '../cookies/index.ts';

export interface DesktopWebMailServerHttpClientSettings extends WebMailServerHttpClientSettings {
  /** The browsing session whose pages should be known to the server as well. */
  session: CookieSession;
}

/** The web-mail server's client of one account, with the cookies that a browser would keep. */
export class DesktopWebMailServerHttpClient extends WebMailServerHttpClientWithAccessToken {
  readonly #jar = new CookieJar();
  readonly #session: CookieSession;

  constructor({ session, ...settings }: DesktopWebMailServerHttpClientSettings) {
    super(settings);
    this.#session = session;
  }

  protected override getCookies(apiPrefix: string, apiPath: string): string {
    return this.#jar.getCookieStringSync(serviceUrl(apiPrefix, apiPath));
  }

  protected override handleCookieChange(
    apiPrefix: string,
    apiPath: string,
    setCookies: readonly string[],
  ): void {
    const url = serviceUrl(apiPrefix, apiPath);
    for (const text of setCookies) {
      const cookie = Cookie.parse(text);
      if (!cookie?.key) continue;
      cookie.value = cookie.value.replace(/^"(.*)"$/, '$1');
      if (cookie.value === '') cookie.setMaxAge(0);
      this.#jar.setCookieSync(cookie, url, { ignoreError: true });
    }
    copyCookiesToSession(this.#session, apiPrefix, setCookies);
  }
}
