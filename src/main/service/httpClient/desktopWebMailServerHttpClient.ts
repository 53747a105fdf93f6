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
  /** Aborted when the account ends or its sign-in is cancelled. */
  lifecycleSignal?: AbortSignal | undefined;
}

/** The web-mail server's client of one account, with the cookies that a browser would keep. */
export class DesktopWebMailServerHttpClient extends WebMailServerHttpClientWithAccessToken {
  readonly #jar = new CookieJar();
  readonly #session: CookieSession;
  readonly #lifecycleSignal: AbortSignal | undefined;

  constructor({ session, lifecycleSignal, ...settings }: DesktopWebMailServerHttpClientSettings) {
    super(settings);
    this.#session = session;
    this.#lifecycleSignal = lifecycleSignal;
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
    // The session may belong to the next user by now, whose pages would be signed in as this one.
    if (this.#lifecycleSignal?.aborted) return;
    copyCookiesToSession(this.#session, apiPrefix, setCookies);
  }
}
