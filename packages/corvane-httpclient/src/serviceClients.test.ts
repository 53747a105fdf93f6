/*
 * Runs the three service clients against a local test server and checks the values and error
 * records that their callers get. The server and the clients are started once and shared; a test
 * first sets the server's reply, then sends, then looks at the requests the server has recorded.
 * Expected failures pass through `failureOf`, which also checks that the record is short and
 * repeats no secret. Tests that need a silent host, a closed port or another token build clients
 * of their own.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import {
  ApiGatewayHttpClient,
  CoreApiHttpClientImpl,
  handleCorVaneGateWayRequestException,
  handleException,
  handleWebMailServerRequestException,
  requestCancelledCode,
  WebMailServerHttpClientWithAccessToken,
} from './index.ts';
import { startTestServer, type TestReply, type TestServer } from './testing/index.ts';

const accessToken = 'tok-5ecret';
/**
 * The token, the ticket in the path and the password in the data are spelled so oddly that a match
 * in an error record can only be a leak.
 */
const secrets = /tok-5ecret|qu3ry|pa55word/;
const accessTokenManager = {
  getAccessToken: async () => ok(accessToken),
  refreshAccessToken: async () => ok(accessToken),
};

let server: TestServer;
let webMail: WebMailServerHttpClientWithAccessToken;
let gateway: ApiGatewayHttpClient;
let coreApi: CoreApiHttpClientImpl;
// The server's address is known only once it runs, so the clients can't be built at the top.
beforeAll(async () => {
  server = await startTestServer();
  const settings = { apiPrefix: server.url, accessTokenManager, enableTraceId: true };
  webMail = new WebMailServerHttpClientWithAccessToken(settings);
  gateway = new ApiGatewayHttpClient(settings);
  coreApi = new CoreApiHttpClientImpl(settings);
});
afterAll(() => server.stop());
beforeEach(() => {
  // Emptied in place, so that each test finds its own first request at index 0.
  server.requests.length = 0;
});

const path = 'some/path?ticket=qu3ry';
const data = { password: 'pa55word' };
/**
 * Functions, because this table is built before `beforeAll` has created the clients.
 */
const askers: Record<string, () => Promise<EitherResult<unknown>>> = {
  'the web-mail server': () => webMail.post(path, data),
  'the API gateway': () => gateway.get(path, data),
  'the core API': () => coreApi.get(path, data),
};

/** The error record of a failed request, which must be short and keep what nobody may read. */
async function failureOf(request: Promise<EitherResult<unknown>>) {
  const result = await request;
  // Without this, a request that succeeds by mistake would go on as if its value were an error
  // record.
  if (result.isOk()) throw new Error('The request succeeded.');
  expect(JSON.stringify(result.value)).not.toMatch(secrets);
  // `logText` cuts at 5000 characters; the limit here leaves some room above that.
  expect(result.value.reason.length).toBeLessThan(8000);
  return result.value;
}

/**
 * Holds both marks that `isKeltoBlockResponse` looks for. The expected error code ends in the
 * page's uuid, "Ab_9-", so the underscore and the hyphen must survive while the quote after them
 * must not.
 */
const blockPage =
  '<script>"rgv587_flag:sm"; window._config_ = {"url": "/block?x=1&uuid=Ab_9-"}</script>';
const strangePage = '<html><a href="/login?ticket=qu3ry">Welcome to the hotel</a></html>';
/**
 * Far more than a log may hold: `brief` keeps ten items of a list, and the quote is cut after 1000
 * characters.
 */
const hugeList = Array.from({ length: 100_000 }, (_, id) => ({ id, subject: 'One of many' }));
const unknownError = { code: GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR };

// The eight replies below are tried with each of the three clients, which makes 24 tests.
describe.each(Object.entries(askers))('what can happen on the way to %s', (_name, send) => {
  // The half JSON text can't be parsed and stays a text, where no field name marks the token as
  // secret. For such a text `quoteBody` gives only the length.
  it.each<[string, TestReply, object]>([
    [
      'a cut connection',
      { body: { status: 0, resultCode: 200 }, fault: 'cut' },
      { code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR },
    ],
    ['the block page', { body: blockPage }, { code: 'KELTO_BLOCKED:Ab_9-', httpStatus: 200 }],
    [
      'the block page with an error status',
      { status: 405, body: blockPage },
      { code: 'KELTO_BLOCKED:Ab_9-', httpStatus: 405 },
    ],
    [
      'half a JSON text',
      { body: '{"status":0,"resultCode":200,"data":{"accessToken":"tok-5ecret' },
      unknownError,
    ],
    ['a page in place of JSON', { body: strangePage }, unknownError],
    [
      'a page with an error status',
      { status: 502, body: strangePage },
      { ...unknownError, httpStatus: 502 },
    ],
    [
      'an error answer that repeats what was sent',
      {
        status: 500,
        body: { accessToken, requested: `/some/path?ticket=qu3ry`, auth: `Bearer ${accessToken}` },
      },
      { ...unknownError, httpStatus: 500 },
    ],
    ['a huge error answer', { status: 500, body: hugeList }, { ...unknownError, httpStatus: 500 }],
  ])('%s', async (_name, reply, expected) => {
    server.respondWith(() => reply);
    const error = await failureOf(send());
    expect(error).toMatchObject(expected);
    // If nothing was sent, the empty record lets the check of the header fail instead of the
    // destructuring.
    const { 'x-trace-id': sentId, authorization } = server.requests[0]?.headers ?? {};
    expect(error.traceId).toBe(sentId);
    expect(authorization).toBe(`Bearer ${accessToken}`);
  });
});

it('times out on a host that never responds', async () => {
  const silent = await startTestServer(() => ({ fault: 'silent' }));
  const settings = { apiPrefix: silent.url, accessTokenManager, timeout: 50 };
  // All four are under way before the first is awaited. The last one has a client limit of 60
  // seconds and its own of 50 milliseconds, so it only ends in time if the request's limit wins.
  const requests = [
    new WebMailServerHttpClientWithAccessToken(settings).post(path, data),
    new ApiGatewayHttpClient(settings).get(path, data),
    new CoreApiHttpClientImpl(settings).get(path, data),
    new ApiGatewayHttpClient({ ...settings, timeout: 60_000 }).get(path, data, { timeout: 50 }),
  ];
  for (const request of requests) {
    expect(await failureOf(request)).toMatchObject({ code: GlobalErrCode.REQUEST_TIMEOUT });
  }
  await silent.stop();
});

it('reports a host that refuses the connection, and a token that cannot be had', async () => {
  // A server that has started and stopped leaves an address where nobody listens, so the
  // connection is refused at once.
  const gone = await startTestServer();
  await gone.stop();
  const unreachable = { apiPrefix: gone.url, accessTokenManager };
  const error = await failureOf(new ApiGatewayHttpClient(unreachable).get('v2/me'));
  expect(error).toMatchObject({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR });
  // `fetch` only says that it failed; this code stands in the cause of its error.
  expect(error.reason).toContain('code: ECONNREFUSED');

  const failure = err({ code: GlobalErrCode.AUTH_REFRESH_TOKEN_EXPIRED, reason: 'gone' });
  const tokenless = { ...accessTokenManager, getAccessToken: async () => failure };
  const settings = { apiPrefix: server.url, accessTokenManager: tokenless };
  // `toBe` asks for the very same object: the token's failure is handed on, not wrapped in a new
  // record.
  expect(await new WebMailServerHttpClientWithAccessToken(settings).post('ajax/x.txt')).toBe(
    failure,
  );
  expect(server.requests).toHaveLength(0);
});

it('reports whatever else is thrown, and a token that no header can carry', async () => {
  const thrown = new Error('Failed to parse /some/path?ticket=qu3ry');
  // The handlers are called directly with a plain `Error`, which takes the path for exceptions
  // that are no `HttpRequestError`.
  const explained = [
    handleWebMailServerRequestException(path, thrown, 'trace-1'),
    handleCorVaneGateWayRequestException(path, thrown, 'trace-1'),
    handleException(path, thrown, data, 'trace-1'),
  ];
  // A header value can't contain a line break, so the request fails before it leaves.
  const brokenToken = async () => ok(`${accessToken}\nqu3ry`);
  const settings = {
    apiPrefix: server.url,
    accessTokenManager: { ...accessTokenManager, getAccessToken: brokenToken },
  };
  const unsent = await failureOf(new ApiGatewayHttpClient(settings).get(path));
  for (const error of [...explained, unsent]) {
    expect(error.code).toBe(GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR);
    // The query pattern has to end on a word character or one of a few signs. It therefore takes
    // `?ticket=qu3ry` and leaves the comma that the record itself puts after the path.
    expect(error.reason).toContain('apiPath: some/path?…, ');
    expect(JSON.stringify(error)).not.toMatch(secrets);
  }
});

describe('the web-mail server', () => {
  const { REQUEST_NOT_AUTH, REQUEST_PARAM_ERROR, REQUEST_BIZ_ERROR } = GlobalErrCode;

  // Each row gives a body, the expected fields and a part of the reason. Status 2 shows that `msg`
  // goes before `errorMessage`, and status 3 that the latter fills in. With status 5 an
  // `errorCode` becomes the code itself, an empty one gives the business error and a missing one
  // the unknown error. The text '1' counts like the number 1.
  it.each<[object, object, string]>([
    [
      { status: 1, msg: 'm' },
      { code: REQUEST_NOT_AUTH, message: undefined },
      'status is : 1, msg is: m,',
    ],
    [{ status: 6, msg: 'm' }, { code: REQUEST_NOT_AUTH, message: undefined }, 'status is : 6'],
    [{ status: 7 }, { code: REQUEST_NOT_AUTH, message: undefined }, 'status is : 7'],
    [
      { status: 2, errorMessage: 'e', msg: 'm' },
      { code: REQUEST_PARAM_ERROR, message: 'm' },
      'status is : 2',
    ],
    [
      { status: 3, errorMessage: 'e' },
      { code: REQUEST_BIZ_ERROR, message: 'e' },
      'status is : 3, msg is: e',
    ],
    [
      { status: 5, errorCode: 'mail.gone' },
      { code: 'mail.gone' },
      'error code is : mail.gone, msg is: ,',
    ],
    [
      { status: 5, errorCode: '', errorMessage: 'e' },
      { code: REQUEST_BIZ_ERROR, message: 'e' },
      'response error code is : , msg is: e, http response status: 200, request uri: some/path',
    ],
    [{ status: '1' }, { code: GlobalErrCode.REQUEST_NOT_AUTH }, 'status'],
    [{ status: 5 }, unknownError, 'response data status is : 5'],
    [{}, unknownError, 'response data status is : , msg is: , http response status: 200'],
    [[], unknownError, 'response data status is : ,'],
  ])('returns %j with the error %j', async (body, expected, reason) => {
    server.respondWith(() => ({ body }));
    const error = await failureOf(webMail.post(path, data));
    // The HTTP status is 200 throughout, so only the body tells that the request failed.
    expect(error).toMatchObject({ ...expected, httpStatus: 200 });
    expect(error.reason).toContain(reason);
  });

  it('sends forms and queries, and returns the whole body', async () => {
    // The status '0' is a success even as a text, and the `errorCode` beside it is then not looked
    // at.
    const body = { status: '0', errorCode: 'ignored', data: { id: 1 } };
    server.respondWith(() => ({ body }));
    // The prefix ends in a slash and the first path begins with one; the URL must still have a
    // single slash between them.
    const client = new WebMailServerHttpClientWithAccessToken({
      apiPrefix: `${server.url}/base/`,
      accessTokenManager,
      getAcceptLanguage: async () => 'de-DE',
    });
    // The list travels as JSON text and `none` is left out, but 0 has to stay: only null and
    // undefined count as absent.
    const sent = { subject: 'Grüße & mehr', ids: ['a', 'b'], size: 0, none: undefined };
    expect(await client.post('/ajax/mail/loadMail.txt', sent)).toEqual(ok(body));
    expect(await client.get('ajax/mail/loadMail.txt?a=1', sent)).toEqual(ok(body));

    const [post, get] = server.requests;
    const fields = [
      ['subject', 'Grüße & mehr'],
      ['ids', '["a","b"]'],
      ['size', '0'],
    ];
    expect(post).toMatchObject({ method: 'POST', path: '/base/ajax/mail/loadMail.txt' });
    expect([...new URLSearchParams(post?.body)]).toEqual(fields);
    expect(post?.headers['accept-language']).toBe('de-DE');
    // The path's own query comes first, and the data is joined to it with "&".
    expect([...(get?.query ?? [])]).toEqual([['a', '1'], ...fields]);
  });
});

describe('the API gateway', () => {
  // A `detailErrorCode` goes before the HTTP status, as the last row shows: 401 gives
  // "rpc:smime.certNotFound" and not the missing login. An empty text or a number is no such code,
  // so there the status decides.
  it.each<[number, object, object]>([
    [400, {}, { code: GlobalErrCode.REQUEST_PARAM_ERROR }],
    [401, {}, { code: GlobalErrCode.REQUEST_NOT_AUTH }],
    [404, { message: 'm' }, { code: GlobalErrCode.REQUEST_NOT_FOUND_ERROR, message: 'm' }],
    [429, { detailErrorCode: '' }, { code: GlobalErrCode.TOO_MANY_REQUESTS }],
    [500, { detailErrorCode: 7 }, unknownError],
    [
      401,
      { detailErrorCode: 'smime.certNotFound', message: 'm' },
      { code: 'rpc:smime.certNotFound', detailErrorCode: 'smime.certNotFound', message: 'm' },
    ],
  ])('returns status %i and %j with %j', async (status, body, expected) => {
    server.respondWith(() => ({ status, body }));
    const error = await failureOf(gateway.post(path, data));
    expect(error).toMatchObject({ ...expected, httpStatus: status });
  });

  it('sends records as JSON and forms and files as they are', async () => {
    // A GET gets a 204 without a body, which has to arrive as a success with the value undefined.
    server.respondWith(({ method }) => (method === 'GET' ? { status: 204 } : { body: ['a'] }));
    const form = new FormData();
    form.append('file', new Blob(['the file']), 'a.ics');
    expect(await gateway.post('v2/x', { a: 1 })).toEqual(ok(['a']));
    await gateway.post('v2/x', form);
    await gateway.post('v2/x', new Blob(['raw']), { headers: { 'content-type': 'a/b' } });
    expect(await gateway.get('v2/x')).toEqual(ok(undefined));

    const [json, multipart, raw] = server.requests;
    expect(json).toMatchObject({
      body: '{"a":1}',
      headers: { 'content-type': 'application/json' },
    });
    // The boundary is made when the form is written out, so the client must not set a content type
    // of its own here.
    expect(multipart?.headers['content-type']).toMatch(/^multipart\/form-data; boundary=/);
    expect(multipart?.body).toContain('the file');
    expect(raw).toMatchObject({ body: 'raw', headers: { 'content-type': 'a/b' } });
  });
});

describe('the core API', () => {
  it('returns the data of a result code 200, whatever the request was', async () => {
    server.respondWith(() => ({ body: { resultCode: 200, data: { a: 1 } } }));
    expect(await coreApi.get('v1/x', { data: '{}' })).toEqual(ok({ a: 1 }));
    expect(await coreApi.post('v1/x', { data: '{}' })).toEqual(ok({ a: 1 }));
    expect(server.requests[0]?.query.get('data')).toBe('{}');
    // The same field that a GET carries in its query goes into the form body of a POST, where `{}`
    // is written as %7B%7D.
    expect(server.requests[1]?.body).toBe('data=%7B%7D');
  });

  // The result code is compared strictly: '200' as a text is an error, unlike the web-mail
  // server's status, which may be a text.
  it.each<[TestReply, object]>([
    [{ body: { resultCode: '200' } }, { ...unknownError, resultCode: '200' }],
    [
      { body: { resultCode: 511, resultMsg: 'm' } },
      { ...unknownError, resultCode: 511, resultMsg: 'm' },
    ],
    [
      { status: 401, body: { resultMsg: 'm' } },
      { ...unknownError, httpStatus: 401, message: 'm' },
    ],
  ])('returns %j with %j', async (reply, expected) => {
    server.respondWith(() => reply);
    expect(await failureOf(coreApi.post(path, data))).toMatchObject(expected);
  });

  it('tells a cancelled request from a failed one', async () => {
    const lifecycle = new AbortController();
    // Aborting from inside the server's answer makes sure that the request has really arrived and
    // is still waiting.
    server.respondWith(() => {
      lifecycle.abort();
      return { fault: 'silent' };
    });
    const request = coreApi.get(path, data, lifecycle.signal);
    expect(await failureOf(request)).toMatchObject({ code: requestCancelledCode });
    // The signal is already aborted and will not fire again, so `sendHttpRequest` has to check its
    // state as well as listen to it.
    const late = coreApi.get(path, data, lifecycle.signal);
    expect(await failureOf(late)).toMatchObject({ code: requestCancelledCode });
    // Only the first request reached the server; the late one ended before it was sent.
    expect(server.requests).toHaveLength(1);
  });
});
