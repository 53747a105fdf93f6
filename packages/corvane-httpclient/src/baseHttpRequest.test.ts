/*
 * Checks `baseHttpRequest` against a test server that all the tests share. Each test first sets
 * the server's reply, then sends a request and compares the result or the error record. The
 * recorded requests are not cleared in between, so `server.requests[0]` is the expected one only
 * while the first test runs first.
 */
import { GlobalErrCode, ok } from 'corvane-err-utils';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { baseHttpRequest } from './index.ts';
import { startTestServer, type TestServer } from './testing/index.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

const send = baseHttpRequest({ timeout: 20_000, withCredentials: false });
const blockPage = '"rgv587_flag:sm" window._config_ <a href="/b?uuid=q1">';

it('returns the body, also of a partial response, and sends no access token', async () => {
  server.respondWith(() => ({ status: 206, body: 'p' }));
  const request = { method: 'GET', url: `${server.url}/gdown`, headers: { range: 'bytes=0-0' } };
  expect(await send(request)).toEqual(ok({ responseData: 'p' }));
  expect(server.requests[0]?.headers).toMatchObject({ range: 'bytes=0-0' });
  expect(server.requests[0]?.headers.authorization).toBeUndefined();

  const picture = await send({ ...request, responseType: 'blob' });
  expect(picture.isOk() && picture.value.responseData).toBeInstanceOf(Blob);
});

// Each pair holds a reply and the fields that its error must have. The block page counts as an
// error with status 200 as well as 403, and its `uuid=q1` ends up in the code.
it.each([
  [
    { status: 403, body: { code: 'tooFrequent' } },
    {
      code: GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR,
      httpStatus: 403,
      responseData: { code: 'tooFrequent' },
    },
  ],
  [{ fault: 'cut' as const }, { code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR }],
  [{ body: blockPage }, { code: 'KELTO_BLOCKED:q1', httpStatus: 200, responseData: blockPage }],
  [
    { status: 403, body: blockPage },
    { code: 'KELTO_BLOCKED:q1', httpStatus: 403 },
  ],
])('reports %j as %j, with the URL but without its query', async (reply, expected) => {
  server.respondWith(() => reply);
  const url = `${server.url}/gdown?key=s3cret`;
  const { value } = await send({ method: 'GET', url });
  expect(value).toMatchObject({
    ...expected,
    requestUrl: `${server.url}/gdown`,
    requestMethod: 'GET',
  });
  // Searches the whole record, because the query could also slip into `reason`.
  expect(JSON.stringify(value)).not.toContain('s3cret');
});

it('finds the block page also where a picture was requested', async () => {
  // The blob's type must say `text/html`, or its text would not be looked at.
  server.respondWith(() => ({ headers: { 'content-type': 'text/html' }, body: blockPage }));
  const { value } = await send({ method: 'GET', url: server.url, responseType: 'blob' });
  expect(value).toMatchObject({ code: 'KELTO_BLOCKED:q1' });
});
