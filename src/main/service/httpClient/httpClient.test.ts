import { GlobalErrCode, ok } from 'corvane-err-utils';
import { startTestServer, type TestServer } from 'corvane-httpclient/testing';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import {
  CoreApiHttpClientWithRequestCallback,
  DesktopWebMailServerHttpClient,
  DesktopWebMailServerHttpClientWithRequestCallback,
  getAccountInfo,
} from './index.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());
beforeEach(() => {
  server.requests.length = 0;
  session.setCookie.mockClear();
});

const session = { setCookie: vi.fn(async () => undefined) };
const getToken = async () => ok('tok-5ecret');
const accessTokenManager = { getAccessToken: getToken, refreshAccessToken: getToken };
const settings = () => ({ apiPrefix: server.url, accessTokenManager, session });

const respondWithCookies = (...setCookies: string[]) =>
  server.respondWith(() => ({ headers: { 'set-cookie': setCookies }, body: { status: 0 } }));

it('keeps the cookies of one account as a browser would, and copies them into the session', async () => {
  const client = new DesktopWebMailServerHttpClient(settings());
  const sentCookies = async (path: string) => {
    await client.post(path);
    return server.requests.at(-1)?.headers.cookie;
  };
  respondWithCookies(
    'sid="abc"',
    'area=mail; Path=/ajax/mail',
    'foreign=1; Domain=elsewhere.example',
    'nonsense',
    'old=1; Path=/',
  );
  expect(await sentCookies('ajax/mail/a.txt')).toBeUndefined();
  expect(session.setCookie).toHaveBeenCalledTimes(4);

  respondWithCookies('old=; Path=/');
  expect(await sentCookies('ajax/mail/b.txt')).toBe('sid=abc; area=mail; old=1');
  expect(await sentCookies('ajax/mail/c.txt')).toBe('sid=abc; area=mail');
  expect(await sentCookies('ajax/other/d.txt')).toBeUndefined();

  await new DesktopWebMailServerHttpClient(settings()).post('ajax/mail/a.txt');
  expect(server.requests.at(-1)?.headers.cookie).toBeUndefined();
});

it('signs no page in with a response that comes after the account has ended', async () => {
  const lifecycle = new AbortController();
  const client = new DesktopWebMailServerHttpClient({
    ...settings(),
    lifecycleSignal: lifecycle.signal,
  });
  server.respondWith(() => {
    lifecycle.abort();
    return { headers: { 'set-cookie': ['sid=abc'] }, body: { status: 0 } };
  });
  expect((await client.post('ajax/mail/a.txt')).isOk()).toBe(true);
  expect(session.setCookie).not.toHaveBeenCalled();
});

it('tells how each request has ended', async () => {
  const callbacks = { onRequestError: vi.fn(), onRequestSuccess: vi.fn() };
  const webMail = new DesktopWebMailServerHttpClientWithRequestCallback({
    ...settings(),
    ...callbacks,
  });
  const coreApi = new CoreApiHttpClientWithRequestCallback({ ...settings(), ...callbacks });

  server.respondWith(() => ({ body: { status: 0, resultCode: 200, data: 1 } }));
  expect(await webMail.post('ajax/x.txt')).toEqual(ok(expect.objectContaining({ data: 1 })));
  expect(await coreApi.get('v1/x')).toEqual(ok(1));
  expect(server.requests.at(-1)?.headers['accept-encoding']).toBe('gzip');
  expect(callbacks.onRequestSuccess.mock.calls).toEqual([[], []]);

  server.respondWith(() => ({ body: { status: 3, resultCode: 1 } }));
  const failures = [await webMail.get('ajax/x.txt'), await coreApi.post('v1/x')];
  expect(callbacks.onRequestError.mock.calls).toEqual(failures.map(({ value }) => [value]));
});

it('reports this client and learns whose account it is', async () => {
  const request = () =>
    getAccountInfo({
      ssoGatewayUrl: `${server.url}/sso`,
      accessTokenManager,
      session,
      deviceId: 'd1',
      clientId: 'desktop',
      appVersion: '1.2.3',
      userAgent: 'CorVane/1.2.3',
    });
  server.respondWith(() => ({
    body: { status: 0, deviceId: 'd1', uid: 1001, email: ' Clara@Northmere.example ' },
  }));
  expect(await request()).toEqual(
    ok({ deviceId: 'd1', uid: '1001', email: 'clara@northmere.example' }),
  );
  const sent = server.requests[0];
  expect(sent?.path).toBe('/sso/oauth2/ajax/GetAccountInfoForClient.json');
  expect([...(sent?.query.keys() ?? [])]).toEqual([
    'accessToken',
    'appName',
    'appVer',
    'os',
    'deviceId',
    'deviceName',
  ]);
  expect(sent?.headers['x-trace-id']).toBeUndefined();
  expect(sent?.headers['user-agent']).toBe('CorVane/1.2.3');

  for (const body of [{ status: 0 }, { status: 1 }, '<html>']) {
    server.respondWith(() => ({ body }));
    const { value } = await request();
    expect(value).toHaveProperty('code');
    expect(JSON.stringify(value)).not.toContain('5ecret');
  }
  server.respondWith(() => ({ body: { status: 0 } }));
  expect((await request()).value).toMatchObject({
    code: GlobalErrCode.LOGIN_GET_ACCOUNT_INFO_FAILED,
  });
});
