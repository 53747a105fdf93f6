/*
 * Checks batch requests to the gateway from end to end: how sub-requests are matched with their
 * responses, how lists are cut, and how single look-ups are gathered into batches. One client and
 * one test server serve all the tests. Each test scripts the server's reply and then looks at the
 * results and, where it matters, at the requests that the server recorded.
 */
import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import {
  ApiGatewayHttpClient,
  createBatches,
  createGetDisplayInfoBatchRequest,
  createGetLocationByIpBatchRequest,
  getCorVaneGatewayBatchRequest,
} from './index.ts';
import { startTestServer, type TestServer } from './testing/index.ts';

let server: TestServer;
let client: ApiGatewayHttpClient;
beforeAll(async () => {
  server = await startTestServer();
  const getToken = async () => ok('token');
  const accessTokenManager = { getAccessToken: getToken, refreshAccessToken: getToken };
  // A huge response takes long on a busy machine.
  const settings = { apiPrefix: server.url, accessTokenManager, timeout: 100_000 };
  client = new ApiGatewayHttpClient(settings);
});
afterAll(() => server.stop());
// Empties the record, so that indexes and counts below refer to the current test alone.
beforeEach(() => {
  server.requests.length = 0;
});

/**
 * The third path has a query, which the error's reason must shorten to `?…`.
 */
const paths = ['v2/a', 'v2/b', 'v2/c?ticket=qu3ry', 'v2/d', 'v2/e'];
const request = () =>
  getCorVaneGatewayBatchRequest(client)(
    'v2/$batch',
    paths.map((url) => ({ method: 'GET', url })),
  );

it('returns for each sub-request its own result, whatever the order of the responses', async () => {
  // The ids are positions in `paths`, as text. They arrive out of order, and '3' is absent, so
  // `v2/d` must get the mismatch error while its neighbours keep their own results.
  server.respondWith(() => ({
    body: {
      responses: [
        { id: '4', status: 503, body: 'busy' },
        { id: '2', status: 404, body: { detailErrorCode: 'smime.certNotFound', message: 'm' } },
        { id: '0', status: 200, body: { a: 1 } },
        { id: '1', status: 204 },
      ],
    },
  }));
  const batch = await request();
  if (batch.isErr()) throw new Error(batch.value.reason);
  expect(batch.value.map(({ value }) => value)).toEqual([
    { a: 1 },
    undefined,
    {
      code: 'rpc:smime.certNotFound',
      reason:
        'sub-request fails in the batch request, http response status: 404, request uri: v2/c?…',
      message: 'm',
      detailErrorCode: 'smime.certNotFound',
    },
    { code: GlobalErrCode.REQUEST_BATCH_REQUEST_RESPONSE_MISMATCH, reason: 'response mismatch' },
    expect.objectContaining({ code: GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR }),
  ]);
  expect(JSON.parse(server.requests[0]?.body ?? '').requests[1]).toEqual({
    id: '1',
    method: 'GET',
    url: 'v2/b',
  });
});

it('takes a huge text in place of the list for a missing response, and a failed batch as a whole', async () => {
  // A string has a length and indexes like a list, so it must not be taken for one.
  server.respondWith(() => ({ body: { responses: 'x'.repeat(5_000_000) } }));
  const mismatch = err({
    code: GlobalErrCode.REQUEST_BATCH_REQUEST_RESPONSE_MISMATCH,
    reason: 'response mismatch',
  });
  expect(await request()).toEqual(ok(paths.map(() => mismatch)));

  // Here the batch request itself fails, so there is one error instead of five.
  server.respondWith(() => ({ status: 429 }));
  expect((await request()).value).toMatchObject({ code: GlobalErrCode.TOO_MANY_REQUESTS });
});

it('cuts lists into slices', () => {
  const items = Array.from({ length: 41 }, (_, index) => index);
  // The last slice holds the rest: 41 items make 20, 20 and 1.
  expect(createBatches(items, 20).map((batch) => batch.length)).toEqual([20, 20, 1]);
  expect(createBatches(items, 20).flat()).toEqual(items);
  expect(createBatches([], 20)).toEqual([]);
});

it('gathers look-ups into batches of at most twenty and queries once for equal ones', async () => {
  // Each response echoes the path of its sub-request, so a result shows which look-up it belongs
  // to. The reversed order would mix them up if they were matched by position.
  server.respondWith(({ body }) => {
    const { requests } = JSON.parse(body);
    const responses = requests.map(({ id, url }: { id: string; url: string }) => ({
      id,
      status: 200,
      body: url,
    }));
    return { body: { responses: responses.reverse() } };
  });
  const people = createGetDisplayInfoBatchRequest({ apiGatewayHttpClient: client });
  const places = createGetLocationByIpBatchRequest({ apiGatewayHttpClient: client });
  // One more than a batch holds, which forces a second batch.
  const emails = Array.from({ length: 21 }, (_, index) => `a+${index}@b.example`);
  // Every address is asked for twice, yet both callers must get the answer. The look-ups start
  // together, as only then can they share batches.
  const results = await Promise.all([
    ...[...emails, ...emails].map((email) => people.request({ email })),
    places.request('2001:db8::1'),
    places.request('10.0.0.1&x=\ud800'),
  ]);

  const urls = emails.map(
    (email) => `/v2/me/displayInfoOf?otherEmail=${encodeURIComponent(email)}`,
  );
  // An IPv6 address keeps its colons, while `&` and `=` are escaped and cannot add a parameter.
  // `encodeURIComponent` throws on a lone surrogate, so the expected path has the replacement
  // character, `%EF%BF%BD`, in its place.
  expect(results.map(({ value }) => value)).toEqual([
    ...urls,
    ...urls,
    '/v2/geolocation/ip?ipAddress=2001:db8::1',
    '/v2/geolocation/ip?ipAddress=10.0.0.1%26x%3D%EF%BF%BD',
  ]);
  // The 42 look-ups of people shrink to 21 different ones, sent as 20 and 1, and the two places
  // form a batch of their own. Sorting is needed because the batches may arrive in any order.
  const sizes = server.requests.map(({ body }) => JSON.parse(body).requests.length);
  expect(sizes.toSorted((a, b) => a - b)).toEqual([1, 2, 20]);

  // When a batch fails as a whole, each caller waiting for it must get an error. The addresses are
  // new, so no earlier answer can stand in.
  server.respondWith(() => ({ status: 500 }));
  const failed = await Promise.all([
    people.request({ email: 'a' }),
    people.request({ email: 'b' }),
  ]);
  expect(failed.map((result) => result.isErr())).toEqual([true, true]);
});
