/*
 * Checks how Set-Cookie texts become host cookies, how they are copied into a session, and how the
 * cookies of several accounts share one store. The account tests work on an in-memory store that
 * answers the same calls as a browsing session, and compare what is left in it after each step.
 * Copies are started without being awaited, but the store changes within the call itself, so the
 * results can be read at once.
 */
import { expect, it, vi } from 'vitest';
import type { HostCookie } from '../../host/index.ts';
import {
  addSameSiteNoneToSetCookies,
  convertCookieStringToHostCookie,
  copyCookiesToSession,
  createAccountCookies,
  isAccountApiRequest,
} from './index.ts';

const url = 'https://mail.example/app/';
/**
 * What a text without Path, Secure and HttpOnly is converted to; each case below names only what
 * differs.
 */
const plain = {
  domain: 'mail.example',
  path: '/',
  secure: false,
  httpOnly: false,
  sameSite: 'None',
};

// Quotes are cut off before decoding, so "a%20b" becomes a b, and SameSite=Lax still ends as None.
// Only the first "=" separates name and value. Attribute names must match by case: `path=/mail;
// secure` changes nothing. "100%" can't be decoded and stays as it is, and an empty Path falls
// back to "/".
it.each([
  [
    'sid=abc; Path=/mail; Secure; HttpOnly',
    { name: 'sid', value: 'abc', path: '/mail', secure: true, httpOnly: true },
  ],
  ['sid="a%20b"; SameSite=Lax; Max-Age=5', { name: 'sid', value: 'a b' }],
  ['sid=a=b; path=/mail; secure', { name: 'sid', value: 'a=b' }],
  ['sid=100%; Path=', { name: 'sid', value: '100%' }],
  ['flag; Secure', { name: '', value: '', secure: true }],
])('reads the cookie %s', (text, expected) => {
  expect(convertCookieStringToHostCookie(url, text)).toEqual({ ...plain, ...expected });
});

it('sets and removes cookies in the session, whatever becomes of each', async () => {
  const setCookie = vi.fn(async ({ name }) => {
    if (name === 'bad') throw new Error('refused');
  });
  // The refusal of `bad` must not keep the later cookies from being set. `flag` has no name and
  // never reaches the session, and the empty value of `old` turns into an expiry of 0.
  copyCookiesToSession({ setCookie }, url, ['bad=1', 'flag', 'sid=abc', 'old=; Path=/mail']);
  // Chromium drops cookies with SameSite=None that are not secure.
  const set = setCookie.mock.calls.map(([{ name, expires, secure }]) => [name, expires, secure]);
  expect(set).toEqual([
    ['bad', undefined, true],
    ['sid', undefined, true],
    ['old', 0, true],
  ]);
});

/** A browser's cookies, by name and path. */
function createCookieStore() {
  const present = new Map<string, HostCookie>();
  // The name alone would not do: `sid` with "/" and `sid` with "/mail" are two cookies, kept as
  // `sid/` and `sid/mail`.
  const key = ({ name, path }: HostCookie) => name + path;
  return {
    values: () => Object.fromEntries([...present].map(([name, { value }]) => [name, value])),
    getCookies: async () => [...present.values()],
    async setCookie(cookie: HostCookie) {
      // An expiry of 0 asks for removal. Cookies that stay get a dot before their domain, so they
      // differ from what was passed in, and a comparison has to allow for that.
      if (cookie.expires === 0) present.delete(key(cookie));
      else present.set(key(cookie), { ...cookie, domain: `.${cookie.domain}` });
    },
    removeCookie: async (cookie: HostCookie) => void present.delete(key(cookie)),
  };
}

it("removes an account's own cookies alone, and uses again what they had replaced", () => {
  const store = createCookieStore();
  const cookies = createAccountCookies(store);
  const set = (email: string, text: string) =>
    copyCookiesToSession(cookies.of(email), url, text.split('|'));
  set('ann@x.example', 'sid=ann|theme=ann');
  set('bo@x.example', 'sid=bo|sid=bo; Path=/mail');
  set('Ann@x.example', 'lang=ann|theme=');
  set('cy@x.example', 'lang=cy|sid=cy');
  expect(store.values()).toEqual({ 'sid/': 'cy', 'sid/mail': 'bo', 'lang/': 'cy' });
  // Both cookies of cy had replaced others. `sid` goes back to bo, the latest owner before cy, and
  // not to ann; `lang` goes back to ann.
  cookies.remove('cy@x.example');
  expect(store.values()).toEqual({ 'sid/': 'bo', 'sid/mail': 'bo', 'lang/': 'ann' });
  cookies.remove('ann@x.example');
  expect(store.values()).toEqual({ 'sid/': 'bo', 'sid/mail': 'bo' });
  cookies.remove('bo@x.example');
  expect(store.values()).toEqual({});
});

it('removes what a sign-in page has left, unless the next user has replaced it', async () => {
  const store = createCookieStore();
  const cookies = createAccountCookies(store);
  const visit = (text: string) => copyCookiesToSession(store, url, text.split('|'));
  visit('help=1');
  const findCookies = cookies.watchPages();
  visit('login=ann|idp=ann');
  copyCookiesToSession(cookies.of('bo@x.example'), url, ['sid=bo']);
  const own = await findCookies();
  // `help` was there before the watch began, and `sid` came in through an account, so neither
  // counts as left by the page.
  expect(own.map(({ name }) => name)).toEqual(['login', 'idp']);
  // The new value protects `login` from the first removal, which takes only `idp`;
  // `withReplacements` lifts that protection.
  visit('login=bo');
  await cookies.removeOfPages(own);
  expect(store.values()).toEqual({ 'help/': '1', 'sid/': 'bo', 'login/': 'bo' });
  await cookies.removeOfPages(own, { withReplacements: true });
  expect(store.values()).toEqual({ 'help/': '1', 'sid/': 'bo' });
});

it('lets cookies travel with the requests of pages', () => {
  const others = { 'content-type': 'a/b' };
  // Headers without cookies come back as the same object, not as a copy.
  expect(addSameSiteNoneToSetCookies(others)).toBe(others);
  const setCookies = ['a=1; SameSite=none; Secure', 'b=2; SameSite=Lax'];
  expect(addSameSiteNoneToSetCookies({ ...others, 'set-cookie': setCookies })).toEqual({
    ...others,
    'set-cookie': ['a=1; SameSite=none; Secure', 'b=2; SameSite=Lax; SameSite=None; Secure'],
  });
});

it.each([
  ['https://mail.example/ajax/x.txt', true],
  ['https://mail.example:8443/', false],
  ['http://mail.example/', false],
  ['mail.example', false],
])('tells whether %s goes to an API host: %s', (request, expected) => {
  // An entry that is no URL must not stop the comparison with the next one. Scheme and port count,
  // but the path of the entry doesn't: /ajax/x.txt matches although the entry ends in /app.
  const apiHosts = ['no address', 'https://mail.example/app'];
  expect(isAccountApiRequest({ url: request, apiHosts })).toBe(expected);
});
