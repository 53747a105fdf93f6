import type { HostCookie, HostSession } from '../../host/index.ts';

export type CookieStore = Pick<HostSession, 'getCookies' | 'setCookie' | 'removeCookie'>;

/** The part of a browsing session that takes cookies; one without `expires` ends with it. */
export type CookieSession = Pick<HostSession, 'setCookie'>;

/** Reads a Set-Cookie text of the server at `url`; only Path, Secure and HttpOnly count. */
export function convertCookieStringToHostCookie(url: string, setCookie: string): HostCookie {
  const [first = '', ...rest] = setCookie.split(';').map((piece) => piece.trim());
  const [name, value] = first.indexOf('=') > 0 ? readPair(first) : ['', ''];
  const attributes = new Map(rest.map(readPair));
  return {
    name,
    value,
    domain: new URL(url).hostname,
    path: attributes.get('Path') || '/',
    httpOnly: attributes.get('HttpOnly') === '1',
    secure: attributes.get('Secure') === '1',
    sameSite: 'None',
  };
}

function readPair(piece: string): [string, string] {
  const equals = piece.indexOf('=');
  if (equals <= 0) return [piece, '1'];
  const value = piece.slice(equals + 1).trim();
  return [piece.slice(0, equals).trim(), decode(value.replace(/^"(.*)"$/, '$1'))];
}

/** A value with a stray "%" is kept as it came. */
function decode(value: string): string {
  try {
    return decodeURIComponent(value);
  } catch {
    return value;
  }
}
