import { ok } from 'corvane-err-utils';
import type { ReceivedRequest } from 'corvane-httpclient/testing';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { startRoutes } from '../testing/startRoutes.ts';

let testClient: Awaited<ReturnType<typeof startRoutes>>;
beforeAll(async () => {
  testClient = await startRoutes();
});
afterAll(() => testClient.server.stop());
beforeEach(() => {
  testClient.server.requests.length = 0;
});

const emails = Array.from({ length: 45 }, (_, index) => `p${index}@b.example`);

/** Responds to each sub-request of a batch, or the whole batch, by what it requests. */
function handleBatches(response: (url: string) => { status: number; body?: object }) {
  testClient.server.respondWith(({ body }) => {
    const { requests } = JSON.parse(body) as { requests: { id: string; url: string }[] };
    return { body: { responses: requests.map(({ id, url }) => ({ id, ...response(url) })) } };
  });
}
const batchSizes = () =>
  testClient.server.requests.map(({ body }: ReceivedRequest) => JSON.parse(body).requests.length);

it('requests many email addresses in slices and keeps their order', async () => {
  testClient.server.respondWith(({ body }) => {
    const requested: string[] = JSON.parse(body).emails;
    return { body: { infos: requested.map((email) => ({ email, type: 'USER' })) } };
  });
  const infos = emails.map((email) => ({ email, type: 'USER' }));
  expect(await testClient.routes.BatchGetEmailInfo({ emails })).toEqual(ok({ infos }));
  expect(testClient.server.requests).toHaveLength(3);

  testClient.server.respondWith(({ body }) => {
    const [first]: string[] = JSON.parse(body).emails;
    return first === 'p0@b.example'
      ? { body: { infos: [] } }
      : { status: first === 'p20@b.example' ? 429 : 400 };
  });
  const failed = await testClient.routes.BatchGetEmailInfo({ emails });
  expect(failed.value).toMatchObject({ code: 'TOO_MANY_REQUESTS' });
});

it('sends nothing for an empty list', async () => {
  expect(await testClient.routes.BatchGetEmailInfo({ emails: [] })).toEqual(ok({ infos: [] }));
  expect(await testClient.routes.BatchGetBigAttachItem({ bigAttachIds: [] })).toEqual(
    ok({ items: [] }),
  );
  expect(await testClient.routes.AccountGetBatchContactSMIMEPublicKeys({ emails: [] })).toEqual(
    ok([]),
  );
  expect(testClient.server.requests).toHaveLength(0);
});

it('takes a response without a body for one that says nothing', async () => {
  handleBatches(() => ({ status: 204 }));
  const { routes } = testClient;
  const email = 'a@b';
  expect(await routes.BatchGetBigAttachItem({ bigAttachIds: ['a'] })).toEqual(ok({ items: [] }));
  expect((await routes.AccountGetBatchContactSMIMEPublicKeys({ emails: [email] })).value).toEqual([
    { isErr: false, value: { detail: undefined } },
  ]);
  expect((await routes.GetQuarantineBatchMailNumber({ emails: [email] })).value).toEqual([
    { isErr: false, value: { total: undefined } },
  ]);
});

it('leaves out large attachments of which the service knows nothing', async () => {
  handleBatches((url) =>
    url.endsWith('=a%2F1') ? { status: 404 } : { status: 200, body: { expiresInSeconds: 5 } },
  );
  const ids = Array.from({ length: 25 }, (_, index) => `a/${index}`);
  const response = await testClient.routes.BatchGetBigAttachItem({ bigAttachIds: ids });
  expect(response.value).toEqual({
    items: ids.toSpliced(1, 1).map((bigAttachId) => ({ bigAttachId, expiresInSeconds: 5 })),
  });
  expect(batchSizes()).toEqual([20, 5]);
});

it('returns a result for each email address, also when there are many', async () => {
  handleBatches((url) => {
    if (url === 'v2/smime/contacts/p1%40b.example') {
      return { status: 404, body: { detailErrorCode: 'smime.certNotFound' } };
    }
    return url.includes('p2%40')
      ? { status: 500 }
      : { status: 200, body: { contact: { detail: 1 } } };
  });
  const keys = await testClient.routes.AccountGetBatchContactSMIMEPublicKeys({ emails });
  expect(keys.value).toMatchObject([
    { isErr: false, value: { detail: 1 } },
    { isErr: false, value: { detail: undefined } },
    { isErr: true, value: { code: 'REQUEST_SERVER_UNKNOWN_ERROR' } },
    ...new Array(42).fill({ isErr: false }),
  ]);
  expect(batchSizes()).toEqual([20, 20, 5]);

  handleBatches((url) => ({ status: 200, body: { total: url.length } }));
  const count = async (isSecure: boolean) => {
    const requested = { enableUserSecureEmailGatewayQuarantineSearch: isSecure, emails: ['a@b'] };
    return (await testClient.routes.GetQuarantineBatchMailNumber(requested)).value;
  };
  const url = 'v2/users/a%40b/quarantine/messages/search?size=1';
  const secureUrl =
    'v2/users/a%40b/secureEmailGateway/quarantine/search?size=1&isManualProcessed=false';
  expect(await count(false)).toEqual([{ isErr: false, value: { total: url.length } }]);
  expect(await count(true)).toEqual([{ isErr: false, value: { total: secureUrl.length } }]);
});
