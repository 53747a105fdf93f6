import { ok } from 'corvane-err-utils';
import type { ReceivedRequest } from 'corvane-httpclient/testing';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { startRoutes } from '../testing/startRoutes.ts';

let road: Awaited<ReturnType<typeof startRoutes>>;
beforeAll(async () => {
  road = await startRoutes();
});
afterAll(() => road.server.stop());
beforeEach(() => {
  road.server.requests.length = 0;
});

const emails = Array.from({ length: 45 }, (_, index) => `p${index}@b.example`);

/** Answers each sub-request of a batch, or the whole batch, by what it asks for. */
function answerBatches(answer: (url: string) => { status: number; body?: object }) {
  road.server.answerWith(({ body }) => {
    const { requests } = JSON.parse(body) as { requests: { id: string; url: string }[] };
    return { body: { responses: requests.map(({ id, url }) => ({ id, ...answer(url) })) } };
  });
}
const batchSizes = () =>
  road.server.requests.map(({ body }: ReceivedRequest) => JSON.parse(body).requests.length);

it('asks for many addresses in slices and keeps their order', async () => {
  road.server.answerWith(({ body }) => {
    const asked: string[] = JSON.parse(body).emails;
    return { body: { infos: asked.map((email) => ({ email, type: 'USER' })) } };
  });
  const infos = emails.map((email) => ({ email, type: 'USER' }));
  expect(await road.routes.BatchGetEmailInfo({ emails })).toEqual(ok({ infos }));
  expect(road.server.requests).toHaveLength(3);

  road.server.answerWith(({ body }) => {
    const [first]: string[] = JSON.parse(body).emails;
    return first === 'p0@b.example'
      ? { body: { infos: [] } }
      : { status: first === 'p20@b.example' ? 429 : 400 };
  });
  const failed = await road.routes.BatchGetEmailInfo({ emails });
  expect(failed.value).toMatchObject({ code: 'TOO_MANY_REQUESTS' });
});

it('sends nothing for an empty list', async () => {
  expect(await road.routes.BatchGetEmailInfo({ emails: [] })).toEqual(ok({ infos: [] }));
  expect(await road.routes.BatchGetBigAttachItem({ bigAttachIds: [] })).toEqual(ok({ items: [] }));
  expect(await road.routes.AccountGetBatchContactSMIMEPublicKeys({ emails: [] })).toEqual(ok([]));
  expect(road.server.requests).toHaveLength(0);
});

it('takes an answer without a body for one that says nothing', async () => {
  answerBatches(() => ({ status: 204 }));
  const { routes } = road;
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
  answerBatches((url) =>
    url.endsWith('=a%2F1') ? { status: 404 } : { status: 200, body: { expiresInSeconds: 5 } },
  );
  const ids = Array.from({ length: 25 }, (_, index) => `a/${index}`);
  const answer = await road.routes.BatchGetBigAttachItem({ bigAttachIds: ids });
  expect(answer.value).toEqual({
    items: ids.toSpliced(1, 1).map((bigAttachId) => ({ bigAttachId, expiresInSeconds: 5 })),
  });
  expect(batchSizes()).toEqual([20, 5]);
});

it('gives each address its own result, also when there are many', async () => {
  answerBatches((url) => {
    if (url === 'v2/smime/contacts/p1%40b.example') {
      return { status: 404, body: { detailErrorCode: 'smime.certNotFound' } };
    }
    return url.includes('p2%40')
      ? { status: 500 }
      : { status: 200, body: { contact: { detail: 1 } } };
  });
  const keys = await road.routes.AccountGetBatchContactSMIMEPublicKeys({ emails });
  expect(keys.value).toMatchObject([
    { isErr: false, value: { detail: 1 } },
    { isErr: false, value: { detail: undefined } },
    { isErr: true, value: { code: 'REQUEST_SERVER_UNKNOWN_ERROR' } },
    ...new Array(42).fill({ isErr: false }),
  ]);
  expect(batchSizes()).toEqual([20, 20, 5]);

  answerBatches((url) => ({ status: 200, body: { total: url.length } }));
  const count = async (isSecure: boolean) => {
    const asked = { enableUserSecureEmailGatewayQuarantineSearch: isSecure, emails: ['a@b'] };
    return (await road.routes.GetQuarantineBatchMailNumber(asked)).value;
  };
  const url = 'v2/users/a%40b/quarantine/messages/search?size=1';
  const secureUrl =
    'v2/users/a%40b/secureEmailGateway/quarantine/search?size=1&isManualProcessed=false';
  expect(await count(false)).toEqual([{ isErr: false, value: { total: url.length } }]);
  expect(await count(true)).toEqual([{ isErr: false, value: { total: secureUrl.length } }]);
});
