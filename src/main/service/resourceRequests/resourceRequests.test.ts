/*
 * Drives the hook with a single account and an invented name resolution, so no network is needed.
 * Two tables pair URLs with decisions, one for authorisation and one for the private network rule.
 * Single tests cover signed file URLs, an account that ends while its token is fetched, and
 * responses. An expected undefined means that the request or response passes unchanged. The API
 * host resolves to a private address here, so the authorised cases also show that the account's
 * own server stays reachable.
 */
import { ok } from 'corvane-err-utils';
import { expect, it } from 'vitest';
import type { AccountInstance } from '../accountInstance/index.ts';
import { signServiceUrl } from '../attachment/index.ts';
import { createResourceRequestHook } from './index.ts';
import { createPrivateHostCheck } from './privateNetwork.ts';

const api = 'https://mail.example';
const me = 'me@firm.example';
/**
 * Names the account in an editor image URL. The address is encoded because it contains an @.
 */
const editor = `?__corvane_editor=v1.${encodeURIComponent(me)}`;
const authorized = { requestHeaders: { Accept: '*/*', Authorization: 'Bearer s3cret' } };
const cancel = { cancel: true };

function createHook({ endsWhileWaiting = false } = {}) {
  const lifecycle = new AbortController();
  const instance = {
    accountId: me,
    lifecycleSignal: lifecycle.signal,
    serverInfo: { apiHost: `${api}/corvane/` },
    ownsEmail: (email: string) => email === me,
    accessTokenManager: {
      async getAccessToken() {
        // Ends the account after the first look at its signal has passed, so only the second look,
        // after the token has arrived, can stop the request.
        if (endsWhileWaiting) lifecycle.abort();
        return ok('s3cret');
      },
    },
  } as unknown as AccountInstance;
  const addresses: Record<string, string> = {
    'mail.example': '10.0.0.2',
    'rebound.example': '192.168.0.1',
    'intranet.firm.example': '10.0.0.3',
    'public.example': '93.184.216.34',
    'proxied.example': '198.18.0.7',
    'translated.example': '64:ff9b::5db8:d822',
    'translated-rebound.example': '64:ff9b::c0a8:1',
  };
  return createResourceRequestHook(
    {
      getInstance: (id) => (id === me ? Promise.resolve(ok(instance)) : undefined),
      listAccountInfos: () => [{ accountId: me, email: me, displayName: '', avatarAddr: '' }],
    },
    createPrivateHostCheck(async (hostname) => {
      const address = addresses[hostname];
      // Names outside the table fail to resolve, and such hosts count as public.
      if (!address) throw new Error('ENOTFOUND');
      return [{ address }];
    }),
  );
}

/**
 * Carries a cookie and a lower-case authorization header. The authorised result lists neither, so
 * comparing it also proves that both were removed.
 */
const image = (url: string) => ({
  url,
  method: 'GET',
  resourceType: 'image' as const,
  requestHeaders: { Accept: '*/*', Cookie: 'a=1', authorization: 'other' },
});

// Without the editor marker, a URL that earns no token just passes without one; with the marker,
// the same fault cancels the request. The http case fails because its scheme differs from the
// API's. The case on port 8443 doesn't get that far: its host isn't the API host and resolves to
// 10.0.0.2.
it.each([
  [`${api}/attachment/downloadex?e=${me}`, authorized],
  [`${api}/corvane/internalLinks/redirectToSennickLink?e=${me}`, authorized],
  [`${api}/corvane/internalLinks/exportContacts?e=${me}&template=true`, authorized],
  [`${api}/corvane/internalLinks/exportContacts?e=${me}&template=true&template=true`, undefined],
  [`${api}/corvane/internalLinks/logout?e=${me}`, undefined],
  [`${api}/attachment/download?e=other@firm.example`, undefined],
  [`${api}/attachment/download`, undefined],
  // The server lies in a private network, where nothing else may be reached.
  [`${api}:8443/attachment/download?e=${me}`, cancel],
  [`http://mail.example/attachment/download?e=${me}`, undefined],
  [`https://evil.example/attachment/download?e=${me}`, undefined],
  [`${api}/attachment/download${editor}&e=${me}`, authorized],
  [`${api}/attachment/download${editor}&e=${me}&e=${me}`, cancel],
  [`${api}/attachment/download${editor}&e=${me}&m=${me}&f=upload&t=2`, authorized],
  [`${api}/attachment/download${editor}&e=${me}&m=mail&f=1`, cancel],
  [`${api}/attachment/download${editor}&e=other@firm.example`, cancel],
  [`${api}/attachment/download?__corvane_editor=v1.unknown&e=${me}`, cancel],
  [`https://user@mail.example/attachment/download${editor}&e=${me}`, cancel],
  [`https://evil.example/attachment/download${editor}&e=${me}`, cancel],
])('decides on %s', async (url, decision) => {
  expect(await createHook().onRequest(image(url))).toEqual(decision);
});

it('lets a page read no file of a mail by a URL that this client has not signed', async () => {
  // Here m names a mail, so a page that reads the file needs a signed URL. Unsigned, the request
  // isn't cancelled but goes out without the token.
  const url = `${api}/attachment/downloadex?e=${me}&m=mail&f=1`;
  const signed = signServiceUrl(me, url, new URL(url));
  const decide = (url: string) =>
    createHook().onRequest({ ...image(url), resourceType: 'other' as const });
  expect([await decide(url), await decide(signed)]).toEqual([undefined, authorized]);
  // Where m is the account's own address, as in this URL, the token is granted without a
  // signature.
  expect(await decide(`${api}/attachment/downloadex?e=${me}&m=${me}&f=1&t=2`)).toEqual(authorized);
});

it.each([
  ['http://127.0.0.1:631/admin', cancel],
  ['http://2130706433/', cancel],
  ['http://[::ffff:10.0.0.1]/', cancel],
  ['https://printer.localhost/', cancel],
  ['https://rebound.example/a.png', cancel],
  ['https://intranet.firm.example/logo.png', undefined],
  [`${api}/logo.png`, undefined],
  ['https://public.example/a.png', undefined],
  ['https://proxied.example/a.png', undefined],
  ['https://translated.example/a.png', undefined],
  ['https://translated-rebound.example/a.png', cancel],
  ['https://unknown.example/a.png', undefined],
])('lets a picture load from %s: %j', async (url, decision) => {
  expect(await createHook().onRequest(image(url))).toEqual(decision);
});

it('withholds the token of an account that ends while an editor image waits for it', async () => {
  const request = image(`${api}/attachment/download${editor}&e=${me}`);
  expect(await createHook({ endsWhileWaiting: true }).onRequest(request)).toEqual(cancel);
});

it('neither redirects nor caches editor images, and relaxes only the cookies of the API host', async () => {
  const { onResponse } = createHook();
  const request = image(`${api}/attachment/download${editor}&e=${me}`);
  expect(await onResponse({ ...request, statusCode: 302 }, {})).toEqual(cancel);
  // The server's lower-case header must be replaced, not kept beside the new one.
  expect(
    await onResponse({ ...request, statusCode: 200 }, { 'cache-control': ['public'] }),
  ).toEqual({
    responseHeaders: { 'Cache-Control': ['no-store'] },
  });
  // These URLs lack the editor marker, so the response reaches the cookie step, and the two calls
  // differ only in their origin.
  const setCookie = (origin: string) =>
    onResponse(
      { ...image(`${origin}/attachment/download`), statusCode: 200 },
      { 'set-cookie': ['a=1'] },
    );
  expect(await setCookie(api)).toEqual({
    responseHeaders: { 'set-cookie': ['a=1; SameSite=None; Secure'] },
  });
  expect(await setCookie('https://evil.example')).toBeUndefined();
});
