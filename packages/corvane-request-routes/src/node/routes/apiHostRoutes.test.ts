import { type EitherResult, ok } from 'corvane-err-utils';
import type { TestReply } from 'corvane-httpclient/testing';
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { startRoutes } from '../testing/startRoutes.ts';

let testClient: Awaited<ReturnType<typeof startRoutes>>;
beforeAll(async () => {
  testClient = await startRoutes();
});
afterAll(() => testClient.server.stop());

const bytes = new TextEncoder().encode('the bytes');
const requests: Record<string, () => Promise<EitherResult<unknown>>> = {
  create: () => testClient.routes.AttachmentCreateFile({ size: 7 }),
  upload: () =>
    testClient.routes.AttachmentUploadChunk({
      uploadId: 'u',
      filename: 'Büro.zip',
      data: bytes,
      partition: { start: 0, end: 1_048_576 },
    }),
  keep: () => testClient.routes.AttachmentSaveToNetDrive({ n: 'a b', rn: '1' }),
  contacts: () =>
    testClient.routes.ContactsPrepareImport({
      groupId: 'g',
      charset: 'utf-8',
      repeat: '1',
      file: { type: 'file', file: new File([bytes], 'a.csv') },
    }),
  members: () =>
    testClient.routes.MailGroupImportMailGroupMembers({
      groupId: 'g',
      fileInfo: { name: 'a.csv', content: bytes },
    }),
};

it.each([
  ['create', { code: '0', uploadid: 'u' }, { code: '0', uploadid: 'u' }, { query: 'mt=1&size=7' }],
  ['upload', { code: '0', fileinfo: 1 }, { code: '0', fileInfo: 1 }, { query: 'uploadid=u' }],
  ['keep', { code: '00', fileId: 'f', x: 1 }, { fileId: 'f' }, { body: 'n=a+b&rn=1' }],
  [
    'contacts',
    { code: '100', x: 1 },
    { code: '100', x: 1 },
    { query: 'groupId=g&charset=utf-8&repeat=1' },
  ],
  ['members', { code: '100', x: 1 }, {}, { query: 'groupId=g', body: 'the bytes' }],
])('%s', async (name, response, result, sent: { query?: string; body?: string }) => {
  testClient.response(response);
  expect(await requests[name]?.()).toEqual(ok(result));
  const [request] = testClient.server.requests;
  expect(request?.headers).toMatchObject({
    authorization: 'Bearer tok-1',
    'user-agent': 'Client/1',
  });
  if (sent.query) expect(request?.query).toEqual(new URLSearchParams(sent.query));
  if (sent.body) expect(request?.body).toContain(sent.body);
  if (name === 'upload') {
    expect(request?.headers.ndpartition).toBe('bytes=0-1048575');
    expect(request?.body).toContain('name="Büro.zip"; filename="Büro.zip"');
  }
  if (name === 'keep') expect(request?.headers.referer).toContain(testClient.server.url);
});

it.each<[string, TestReply, object]>([
  ['create', { status: 401 }, { code: 'REQUEST_NETWORK_UNKNOWN_ERROR', httpStatus: 401 }],
  ['upload', { fault: 'cut' }, { reason: 'attachment upload chunk network error' }],
  [
    'upload',
    { body: '<html>Welcome to the hotel</html>' },
    { code: 'REQUEST_NETWORK_UNKNOWN_ERROR' },
  ],
  ['keep', { status: 500 }, { code: 'ATTACHMENT_SAVE_TO_NETDRIVE_RPC_FAILED' }],
  [
    'keep',
    { body: { code: '1', fileId: 'f' } },
    { code: 'ATTACHMENT_SAVE_TO_NETDRIVE_RPC_CODE_INVALID', reason: 'code: 1' },
  ],
  ['contacts', { status: 500 }, { code: 'CONTACT_PREPARE_IMPORT_CONTACTS_RPC_FAILED' }],
  ['members', { body: { code: '7', message: 'm' } }, { reason: 'code: 7', message: 'm' }],
])('%s tells the failure %j', async (name, reply, error) => {
  testClient.server.respondWith(() => reply);
  const result = await requests[name]?.();
  expect(result?.isErr() && result.value).toMatchObject(error);
});

it('gives up an upload that the host never responds to', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const arrived = Promise.withResolvers<void>();
  testClient.server.respondWith(() => {
    arrived.resolve();
    return { fault: 'silent' };
  });
  const created = requests.create?.();
  await arrived.promise;
  vi.advanceTimersByTime(60_000);
  expect((await created)?.value).toMatchObject({ code: 'REQUEST_NETWORK_UNKNOWN_ERROR' });
});

it('tries a link to a large attachment with its first byte only', async () => {
  const send = () => testClient.routes.GetBigAttachmentDirectDownloadUrl({ itemId: 'a b' });
  const complain = vi.spyOn(console, 'error').mockReturnValue();
  testClient.response('x', 206);
  expect(await send()).toEqual(ok(`${testClient.server.url}/attachment/gdown?itemid=a+b`));
  expect(testClient.server.requests[0]?.headers).toMatchObject({ range: 'bytes=0-0' });
  expect(testClient.server.requests[0]?.headers.authorization).toBeUndefined();

  testClient.response({ code: '12', msg: 'slow down' }, 403);
  expect((await send()).value).toEqual({
    code: 'MAIL_GET_BIG_ATTACHMENT_DIRECT_DOWNLOAD_URL_FAILED_TOO_FREQUENTLY',
    reason: 'slow down',
  });
  testClient.response({ code: '7', msg: 'gone' }, 403);
  expect((await send()).value).toMatchObject({ code: 'gdown:7' });
  testClient.response('no record', 403);
  expect((await send()).value).toMatchObject({ code: 'REQUEST_SERVER_UNKNOWN_ERROR' });
  expect(complain).toHaveBeenCalledTimes(2);
  complain.mockRestore();
});
