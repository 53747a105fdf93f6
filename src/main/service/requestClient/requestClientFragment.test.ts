/*
 * Tests the request fragment from the page's side, against a running development service. The
 * helper opens a page, sends one call across the bridge and deserializes the answer, so the tests
 * see what a page would see. Planned failures at the service check that errors cross unchanged and
 * are reported once; further tests cover lookup failures, thrown values and the return of upload
 * memory. The service, the test client and the two mocks are shared by the tests.
 */
import { deserializeResult, type EitherResult, err, ok } from 'corvane-err-utils';
import type { ContractKey, RequestClient } from 'corvane-request-routes';
import { openPage, startTestClient } from 'corvane-testing/node';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Failure } from '../../../../dev-service/index.ts';
import { createRequestClientFragment } from './requestClientFragment.ts';

/**
 * Assigned in beforeAll, so it may be read only inside hooks and tests; the table of cases below
 * is built before that.
 */
let testClient: Awaited<ReturnType<typeof startTestClient>>;
beforeAll(async () => {
  testClient = await startTestClient();
});
afterAll(() => testClient.stop());
beforeEach(() => testClient.service.control.reset({}));

/**
 * One mock serves all tests; the request helper clears it, so its calls belong to the latest
 * request made through that helper.
 */
const logApi = vi.fn();
/**
 * Not cleared anywhere in these tests, so a call to reuse from an earlier test would count in the
 * last one.
 */
const transfers = { reuse: vi.fn() };

/** Sends a request as a page does, to an account with the given request client. */
async function request(client: Pick<RequestClient, 'request'>, apiKey: ContractKey, param = {}) {
  logApi.mockClear();
  const page = openPage(
    createRequestClientFragment({
      // Knows a single account; any other id gives an error value, not a rejection.
      getAccountInstance: async (accountId) =>
        accountId === testClient.email
          ? ok({ requestClient: client })
          : err({ code: 'DESKTOP_ACCOUNT_INSTANCE_NOT_REGISTERED', reason: accountId }),
      logApi,
      transfers,
    }),
  );
  const call = { accountId: testClient.email, apiKey, param };
  return deserializeResult(await page.requestClient.request(call));
}

/**
 * The two helpers place the status differently: webmail(3) is an HTTP 200 whose body says status
 * 3, while gateway(404) is an HTTP 404 with an empty body.
 */
const webmail = (status: number, more = {}) => ({ status: 200, body: { status, ...more } });
const gateway = (status: number, body = {}) => ({ status, body });

describe('what went wrong at the service reaches the page unchanged', () => {
  // Each row gives a request, the failure planned for it and the fields that the error must
  // contain. An error code in the body takes precedence: webmail status 5 with 'mail.gone' gives
  // that code, and without it REQUEST_SERVER_UNKNOWN_ERROR. For the gateway, a detail code 'a.b'
  // becomes 'rpc:a.b'.
  it.each<[ContractKey, Failure, object]>([
    ['MailQueryListIds', webmail(1), { code: 'REQUEST_NOT_AUTH' }],
    ['MailQueryListIds', webmail(6), { code: 'REQUEST_NOT_AUTH' }],
    ['MailQueryListIds', webmail(7), { code: 'REQUEST_NOT_AUTH' }],
    ['MailQueryListIds', webmail(2, { msg: 'm' }), { code: 'REQUEST_PARAM_ERROR', message: 'm' }],
    ['MailQueryListIds', webmail(3), { code: 'REQUEST_BIZ_ERROR' }],
    ['MailQueryListIds', webmail(5, { errorCode: 'mail.gone' }), { code: 'mail.gone' }],
    ['MailQueryListIds', webmail(5), { code: 'REQUEST_SERVER_UNKNOWN_ERROR' }],
    ['CopyMail', gateway(400), { code: 'REQUEST_PARAM_ERROR', httpStatus: 400 }],
    ['CopyMail', gateway(401), { code: 'REQUEST_NOT_AUTH', httpStatus: 401 }],
    ['CopyMail', gateway(404), { code: 'REQUEST_NOT_FOUND_ERROR', httpStatus: 404 }],
    ['CopyMail', gateway(429), { code: 'TOO_MANY_REQUESTS', httpStatus: 429 }],
    ['CopyMail', gateway(500), { code: 'REQUEST_SERVER_UNKNOWN_ERROR', httpStatus: 500 }],
    [
      'CopyMail',
      gateway(422, { detailErrorCode: 'a.b', message: 'm' }),
      { code: 'rpc:a.b', detailErrorCode: 'a.b', message: 'm' },
    ],
    ['CopyMail', 'blockPage', { code: 'KELTO_BLOCKED:3f0c_blocked-by-test' }],
    ['MailQueryListIds', 'blockPage', { code: 'KELTO_BLOCKED:3f0c_blocked-by-test' }],
    ['CopyMail', 'cutConnection', { code: 'REQUEST_NETWORK_UNKNOWN_ERROR' }],
    ['MailQueryListIds', 'halfJson', { code: 'REQUEST_SERVER_UNKNOWN_ERROR' }],
  ])('%s %j', async (key, failure, expected) => {
    // A refused token is renewed and the request repeated.
    testClient.service.control.failNext({ request: key, failure, times: 2 });
    // Holds the result as it was before serialization, to compare with what arrives at the page.
    let response: EitherResult<unknown> | undefined;
    const client: RequestClient = {
      async request(...call) {
        const result = await testClient.client.request(...call);
        response = result;
        return result;
      },
    };
    const atPage = await request(client, key);
    // Compares the whole error on both sides of the bridge; the next check only needs the listed
    // fields to match.
    expect(atPage).toEqual(response);
    expect(atPage.value).toMatchObject(expected);
    const { code, reason } = atPage.value as { code: string; reason: string };
    // Comparing the full list of calls also proves that there is one report, even where the client
    // repeats a request internally, since the report is made around the client.
    expect(logApi.mock.calls).toEqual([
      [
        {
          api: `requestClient/${key}`,
          errCode: code,
          msg: reason,
          time: expect.any(Number),
          success: false,
          url: '',
          requestType: 'ipc',
          method: 'ipc',
        },
      ],
    ]);
  });
});

// The first half gives no logApi, which is optional, and its account lookup fails before any
// request client is involved.
it('returns a page in any case: for a strange account, and when the request client breaks', async () => {
  const page = openPage(
    createRequestClientFragment({
      getAccountInstance: async () => err({ code: 'NOT_REGISTERED', reason: 'strange' }),
      transfers,
    }),
  );
  const call = { accountId: 'x@y.example', apiKey: 'CopyMail' } as const;
  const strange = deserializeResult(await page.requestClient.request(call));
  expect(strange).toEqual(err({ code: 'NOT_REGISTERED', reason: 'strange' }));

  // Rejects with a string on purpose: the fragment wraps a thrown value that is no Error, which is
  // why the cause has the name 'Error', the text as its message and a stack.
  const broken = { request: () => Promise.reject('plain text') };
  expect(await request(broken, 'CopyMail')).toEqual(
    err({
      code: 'REQUEST_CLIENT_MAIN_UNCAUGHT',
      reason: `Uncaught error in main requestClient.request (apiKey: [CopyMail] account=${testClient.email})`,
      cause: { name: 'Error', message: 'plain text', stack: expect.any(String) },
    }),
  );
  // A rejected request leaves the observing client before it reports, so only requests that return
  // a result reach logApi.
  expect(logApi).not.toHaveBeenCalled();

  // The contrast to the broken client: a success is reported too.
  const responded = await request(testClient.client, 'GetOrganizationSettings');
  expect(responded).toEqual(ok({ showAliasesInContactSearch: false }));
  expect(logApi).toHaveBeenCalledWith(expect.objectContaining({ success: true }));
});

it('gives back the memory of a block that the service has, and of nothing else', async () => {
  const data = new Uint8Array(8);
  const { control } = testClient.service;
  const block = { uploadId: '1', filename: 'a.bin', partition: { start: 0, end: 8 }, data };
  // Sends the same block whatever the key, so that the key and the outcome alone decide whether
  // memory is given back.
  const send = (key: ContractKey) => request(testClient.client, key, block);
  control.failNext({ request: 'AttachmentUploadChunk', failure: 'cutConnection', times: 3 });
  await send('AttachmentUploadChunk');
  // Carries the block as well, yet must not release it, because the key is not the one for upload
  // blocks.
  await send('GetOrganizationSettings');
  expect(transfers.reuse).not.toHaveBeenCalled();
  // failNext also plants a chosen answer: this body has to count as a success, as the check below
  // expects the block to be released.
  control.failNext({ request: 'AttachmentUploadChunk', failure: { body: { code: '0' } } });
  await send('AttachmentUploadChunk');
  // Checks for the very array that was sent, once over all the sends above.
  expect(transfers.reuse).toHaveBeenCalledExactlyOnceWith(data);
});
