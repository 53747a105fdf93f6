import { type CookieSession, convertCookieStringToHostCookie } from './hostCookie.ts';

/**
 * Copies the cookies that the server at `url` has set into a browsing session, so that the
 * session's pages are known there as well. An empty value removes its cookie.
 */
export function copyCookiesToSession(
  session: CookieSession,
  url: string,
  setCookies: readonly string[],
): void {
  const cookies = setCookies
    // Chromium silently drops cookies with SameSite=None that are not secure.
    .map((text) => ({ ...convertCookieStringToHostCookie(url, text), secure: true }))
    .filter(({ name }) => name !== '');
  // Nobody waits for the copies: a request is as good without them.
  void Promise.allSettled(
    cookies.map((cookie) => session.setCookie(cookie.value ? cookie : { ...cookie, expires: 0 })),
  );
}
