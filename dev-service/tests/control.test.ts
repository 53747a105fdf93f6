/*
 * Exercises the switches that steer the service from a test, such as failures, delays, sign-in and
 * the ending of tokens, both within the process and over HTTP. It also checks that each request
 * key is answered and that the gateway takes batches. One service runs for all the tests, with a
 * reset after each. They share one client too, which the token test has to replace because it ends
 * that client's access.
 */
import { requestKeys } from 'corvane-interface';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { type DevService, type Failure, startDevService } from '../index.ts';
import { clara } from '../sample/people.ts';
import { TestClient } from './TestClient.ts';

const { email } = clara;
const loadNavigation = '/ajax/navigate/getMailNavData.txt';
let service: DevService;
let client: TestClient;

beforeAll(async () => {
  service = await startDevService();
  client = new TestClient(service, email);
});
afterEach(() => service.control.reset({}));
afterAll(() => service.stop());

/**
 * Arms one failure and uses it up with one request, so the calls do not affect each other. The
 * body is returned as text because some failures are not valid JSON.
 */
async function requestOnce(failure: Failure) {
  service.control.failNext({ request: 'NavigateGetMailNavData', failure });
  const response = await client.fetch(loadNavigation, { method: 'POST' });
  return { status: response.status, body: await response.text() };
}

test('the next request of a key fails as configured, the one after it does not', async () => {
  const status = { status: 503, body: { message: 'busy' } };
  expect(await requestOnce(status)).toEqual({ status: 503, body: '{"message":"busy"}' });
  // The class [\s\S] also matches line breaks, which a dot would not, so the two marks may stand
  // on different lines.
  expect((await requestOnce('blockPage')).body).toMatch(/window\._config_[\s\S]*rgv587_flag:sm/);
  // The text must be longer than 52,428,800 characters.
  expect((await requestOnce('hugeResponse')).body.length).toBeGreaterThan(50 * 1024 * 1024);
  const half = await requestOnce('halfJson');
  expect(half.status).toBe(200);
  expect(() => JSON.parse(half.body)).toThrow();
  // A cut may surface in the fetch or while the body is read. Both happen inside requestOnce, so
  // either one rejects here.
  await expect(requestOnce('cutConnection')).rejects.toThrow();
  expect(await client.request('NavigateGetMailNavData')).toMatchObject({ status: 0 });
  // Five failed requests and the good one above make six, so failed ones count as well.
  expect(service.control.countRequests({})).toMatchObject({ NavigateGetMailNavData: 6 });
});

test('tests in another process reach the same switches over HTTP', async () => {
  // Extra headers are spread last, so a caller can replace the token or add an origin.
  const control = (name: string, requested: object, headers: object = {}) =>
    fetch(`${service.url}/control/${name}`, {
      method: 'POST',
      headers: {
        'content-type': 'application/json',
        authorization: `Bearer ${service.controlToken}`,
        ...headers,
      },
      body: JSON.stringify(requested),
    });
  await control('delay', { request: 'NavigateGetMailNavData', milliseconds: 120 });
  const start = performance.now();
  await client.request('NavigateGetMailNavData');
  // The bound leaves 10 ms of slack below the delay of 120 ms.
  expect(performance.now() - start).toBeGreaterThan(110);
  expect((await control('delay', { request: 'NoSuchKey', milliseconds: 1 })).status).toBe(400);

  // The first two cases replace the token. The third keeps the right one and adds an Origin
  // header, and is refused all the same.
  for (const stranger of [
    { authorization: '' },
    { authorization: `Bearer ${'0'.repeat(64)}` },
    { origin: 'http://localhost:8080' },
  ]) {
    expect((await control('signIn', { email }, stranger)).status).toBe(403);
  }
  const signedIn = await (await control('signIn', { email })).json();
  expect(signedIn).toMatchObject({ result: { accessToken: expect.any(String) } });
});

test('an ended token is refused by every interface, and a refresh helps only after an expiry', async () => {
  const tokens = service.control.signIn({ email, clientId: 'desk' });
  const headers = { authorization: `Bearer ${tokens.accessToken}` };
  const refresh = () =>
    fetch(`${service.url}/oauth2/v2.0/token.json`, {
      method: 'POST',
      body: new URLSearchParams({
        grant_type: 'refresh_token',
        client_id: 'desk',
        refresh_token: tokens.refreshToken,
      }),
    });
  service.control.expireTokens({ email });
  // The interfaces report an ended token differently: web mail puts status 1 into a JSON body, the
  // gateway answers with HTTP 401.
  const webMail = await fetch(service.url + loadNavigation, { method: 'POST', headers });
  expect(await webMail.json()).toMatchObject({ status: 1 });
  const gateway = await fetch(`${service.url}/v2/me/features/list`, { method: 'POST', headers });
  expect(gateway.status).toBe(401);
  expect((await refresh()).status).toBe(200);
  // The expiry has to be tried first, because after the revocation the refresh token no longer
  // works.
  service.control.revokeTokens({ email });
  expect((await refresh()).status).toBe(400);
  // Tokens were ended for the account as a whole, so later tests need a client that has signed in
  // again.
  client = new TestClient(service, email);
});

test('every request key has a place, and says so where it has no response yet', async () => {
  // The requests carry no parameters, so an error is an acceptable answer. A key fails only with a
  // "No route for" message or an empty body.
  const results = await Promise.all(
    requestKeys.map(async (key) => ({ key, response: await client.request(key) })),
  );
  const lost = results.filter(({ response }) => response.message?.startsWith('No route for'));
  expect(lost.map(({ key }) => key)).toEqual([]);
  const silent = results.filter(({ response }) => Object.keys(response).length === 0);
  expect(silent.map(({ key }) => key)).toEqual([]);
});

test('the gateway handles several requests at once', async () => {
  const requests = ['ruth@elsewhere.example', email].map((address, index) => ({
    id: `${index}`,
    method: 'GET',
    url: `/v2/me/displayInfoOf?otherEmail=${encodeURIComponent(address)}`,
  }));
  const response = await client.fetch('/v2/$batch', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({
      requests: [...requests, { id: '2', method: 'GET', url: 'v2/nowhere' }],
    }),
  });
  // Entries are compared by position, so the responses must keep the order of the requests, and
  // the unknown path must not spoil the other two.
  expect(await response.json()).toMatchObject({
    responses: [
      { body: { type: 'OTHER' } },
      { body: { displayName: clara.name } },
      { status: 404 },
    ],
  });
});
