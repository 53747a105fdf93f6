import { expect, it, vi } from 'vitest';
import {
  addSameSiteNoneToSetCookies,
  convertCookieStringToHostCookie,
  copyCookiesToSession,
  isAccountApiRequest,
} from './index.ts';

const url = 'https://mail.example/app/';
const plain = {
  domain: 'mail.example',
  path: '/',
  secure: false,
  httpOnly: false,
  sameSite: 'None',
};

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
  copyCookiesToSession({ setCookie }, url, ['bad=1', 'flag', 'sid=abc', 'old=; Path=/mail']);
  // Chromium drops cookies with SameSite=None that are not secure.
  const set = setCookie.mock.calls.map(([{ name, expires, secure }]) => [name, expires, secure]);
  expect(set).toEqual([
    ['bad', undefined, true],
    ['sid', undefined, true],
    ['old', 0, true],
  ]);
});

it('lets cookies travel with the requests of pages', () => {
  const others = { 'content-type': 'a/b' };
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
  const apiHosts = ['no address', 'https://mail.example/app'];
  expect(isAccountApiRequest({ url: request, apiHosts })).toBe(expected);
});
