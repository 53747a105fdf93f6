import { randomBytes } from 'node:crypto';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { RequestClient } from 'corvane-request-routes';
import { startTestSdk, type TestSdk, unwrap } from 'corvane-testing/node';
import { getReactiveValueUntil } from 'corvane-utils';
import { expect, it, onTestFinished, vi } from 'vitest';
import { uploadFileToDiskStorage, webmailDiskUploadBlockSize } from './uploadFileToDiskStorage.ts';

const content = randomBytes(12 * 1024 * 1024);
const file = new File([content], 'survey.bin');

function append({ sdk, email }: TestSdk, added: File, folderId?: string) {
  sdk.driveSDK.driveUploader.appendFile(added, { owner: email, driveType: 'NetDisk', folderId });
}

async function lastTask({ sdk }: TestSdk) {
  const finished = await getReactiveValueUntil(sdk.driveSDK.driveUploader, ({ uploadTaskList }) =>
    uploadTaskList.every(({ status }) => status === 'SUCCESSFUL' || status === 'FAILED'),
  );
  return unwrap(finished).uploadTaskList.at(-1);
}

/** Lets minutes pass in a second. */
function hurry(): void {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const ticking = setInterval(() => void vi.advanceTimersByTimeAsync(200), 1);
  onTestFinished(() => {
    clearInterval(ticking);
    vi.useRealTimers();
  });
}

it('uploads a file in blocks, retries a lost block and announces the new item', async () => {
  await using test = await startTestSdk();
  const added = test.collectEvents('DriveFilesAdd');
  test.service.control.failNext({ request: 'AttachmentUploadChunk', failure: 'cutConnection' });
  append(test, file);

  expect(await lastTask(test)).toMatchObject({
    status: 'SUCCESSFUL',
    loaded: file.size,
    total: file.size,
  });
  const ends = test.sent('AttachmentUploadChunk').map(({ partition }) => partition.end / 2 ** 20);
  const { AttachmentUploadChunk: count } = test.service.control.countRequests({});
  expect([count, new Set(ends), ends.at(-1)]).toEqual([4, new Set([5, 10, 12]), 12]);
  const [item] = added.flatMap(({ files }) => files);
  expect(item).toMatchObject({ owner: test.email, driveType: 'NetDisk', folderId: '/#user/' });
  const token = unwrap(await test.deps.accessTokenManager.getAccessToken());
  const download = await fetch(
    `${test.service.url}/attachment/gdown?itemId=${item?.fileId}&accessToken=${token}`,
  );
  expect(content.equals(await download.bytes())).toBe(true);
});

it('announces many small files in a few events', async () => {
  await using test = await startTestSdk();
  const events = test.collectEvents('DriveFilesAdd');
  const count = 30;
  for (let index = 0; index < count; index++) append(test, new File(['x'], `${index}.txt`));
  await lastTask(test);
  await expect.poll(() => events.flatMap(({ files }) => files)).toHaveLength(count);
  expect(events.length).toBeLessThan(count);
});

it('continues an upload after minutes without a connection, although the service is busy then', async () => {
  await using test = await startTestSdk();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const { requestClient } = test.deps;
  const busy = GlobalErrCode.ATTACHMENT_UPLOAD_DISK_FILE_FAILED_QPS_EXCEEDING;
  let code: string | undefined;
  const request: RequestClient['request'] = async (key, parameters) => {
    if (!code) return requestClient.request(key, parameters);
    const failure = err({ code, reason: 'The request failed' });
    // Not used up by the check that the service responds.
    if (code === busy && key === 'AttachmentUploadChunk') code = undefined;
    return failure;
  };
  const { promise, resolve } = Promise.withResolvers<EitherResult<string>>();
  uploadFileToDiskStorage(
    { requestClient: { request } },
    file,
    { owner: test.email, driveType: 'NetDisk' },
    {
      onProgress({ loaded }) {
        if (loaded > webmailDiskUploadBlockSize) return;
        code = GlobalErrCode.REQUEST_TIMEOUT;
        setTimeout(() => {
          code = busy;
        }, 4 * 60_000);
      },
      attempts: { noted: Promise.resolve(ok(() => true)) },
      onStored: () => undefined,
      onFinish: resolve,
    },
  );
  const ticking = setInterval(() => void vi.advanceTimersByTimeAsync(1000), 1);
  const result = await promise;
  clearInterval(ticking);
  expect(unwrap(result)).toEqual(expect.any(String));
  const starts = test.sent('AttachmentUploadChunk').map(({ partition }) => partition.start);
  expect(new Set(starts).size).toBe(starts.length);
});

it('sends no further block of a removed task, and never starts a removed waiting one', async () => {
  await using test = await startTestSdk();
  const uploader = test.sdk.driveSDK.driveUploader;
  const block = test.holdNext('AttachmentUploadChunk');
  append(test, file);
  append(test, file);
  await block.handled;
  for (const { id } of uploader.getFileInfos().toReversed()) uploader.deleteFile(id);
  const sentBefore = test.sent('AttachmentUploadChunk').length;
  block.release();
  append(test, new File(['x'], 'last.txt'));

  await lastTask(test);
  const later = test.sent('AttachmentUploadChunk').slice(sentBefore);
  expect(later.map(({ filename }) => filename)).toEqual(['last.txt']);
  expect(test.sent('MMSSaveMimeItem')).toHaveLength(1);
});

it('starts again if the service has given up an upload, as after a sleep', async () => {
  await using test = await startTestSdk();
  test.interceptNext('AttachmentUploadChunk', () => ok({ code: '15' }));
  append(test, file);
  expect(await lastTask(test)).toMatchObject({ status: 'SUCCESSFUL' });
  expect(test.sent('AttachmentCreateFile')).toHaveLength(2);
});

it.each([
  ['', '0', 'ATTACHMENT_UPLOAD_ATTACHMENT_SIZE_IS_ZERO'],
  ['x', '12', 'ATTACHMENT_UPLOAD_DISK_FILE_FAILED_QPS_EXCEEDING'],
  ['x', '3', 'ATTACHMENT_UPLOAD_DISK_FILE_FAILED: 3'],
])('fails the file %j on the server code %s with %s', async (text, serverCode, code) => {
  await using test = await startTestSdk();
  test.service.control.failNext({
    request: 'AttachmentCreateFile',
    failure: { body: { code: serverCode } },
  });
  append(test, new File([text], 'a.txt'));
  expect(await lastTask(test)).toMatchObject({ status: 'FAILED', error: { code } });
});

it('refuses a file that does not fit in the drive before it sends any of it', async () => {
  await using test = await startTestSdk();
  const data = { capacity: 20 * 1024 * 1024, used: 9 * 1024 * 1024 };
  test.interceptNext('DriveGetStorageInfo', async () => ok({ data }));
  append(test, file);
  expect(await lastTask(test)).toMatchObject({
    status: 'FAILED',
    error: { code: 'ATTACHMENT_UPLOAD_DISK_FILE_FAILED_DRIVE_FULL' },
  });
  expect(test.sent('AttachmentUploadChunk')).toEqual([]);

  test.sdk.driveSDK.driveUploader.retryFile(
    test.sdk.driveSDK.driveUploader.value.uploadTaskList[0]?.id ?? '',
  );
  expect(await lastTask(test)).toMatchObject({ status: 'SUCCESSFUL' });
});

it.each([1, 6000])(
  'finds a file whose stored item got no response, beside another of that name, among %d files',
  async (files) => {
    await using test = await startTestSdk();
    const { control } = test.service;
    const folderId = control.fillDrive({ email: test.email, folderName: 'Logs', files });
    const plan = new File(['north'], 'plan.txt');
    append(test, plan, folderId);
    await lastTask(test);
    const request = 'MMSSaveMimeItem';
    for (const failure of ['badGateway', 'gatewayTimeout'] as const) {
      control.failNext({ request, failure });
      append(test, plan, folderId);
      expect(await lastTask(test)).toMatchObject({ status: 'SUCCESSFUL' });
    }
    expect(test.sent(request)).toHaveLength(3);

    // What never arrived is sent again.
    control.failNext({ request, failure: 'cutConnection' });
    append(test, plan, folderId);
    expect(await lastTask(test)).toMatchObject({ status: 'SUCCESSFUL' });
    expect(test.sent(request)).toHaveLength(5);
  },
);

it('only looks for a while after a timeout, as the service may still be storing the file', async () => {
  await using test = await startTestSdk();
  hurry();
  const request = 'MMSSaveMimeItem';
  test.interceptNext(request, async (send) => {
    setTimeout(send, 30_000);
    return err({ code: GlobalErrCode.REQUEST_TIMEOUT, reason: 'No answer in time' });
  });
  append(test, new File(['north'], 'plan.txt'));
  expect(await lastTask(test)).toMatchObject({ status: 'SUCCESSFUL' });
  expect(test.sent(request)).toHaveLength(1);

  // What never arrived is sent again.
  test.service.control.failNext({ request, failure: { status: 504 } });
  append(test, new File(['south'], 'other.txt'));
  expect(await lastTask(test)).toMatchObject({ status: 'SUCCESSFUL' });
  expect(test.sent(request)).toHaveLength(3);
});

it('reports a lost response where nobody can tell whether the file is there', async () => {
  await using test = await startTestSdk();
  const { control } = test.service;
  control.failNext({ request: 'DriveQueryFileList', failure: { status: 403 } });
  control.failNext({ request: 'MMSSaveMimeItem', failure: 'badGateway' });
  append(test, new File(['north'], 'plan.txt'));
  expect(await lastTask(test)).toMatchObject({ status: 'FAILED' });
  expect(test.sent('MMSSaveMimeItem')).toHaveLength(1);
});

it.each<[string, (test: TestSdk, request: 'DriveQueryFileList') => void]>([
  [
    'without a connection',
    ({ service }, request) =>
      service.control.failNext({ request, failure: 'cutConnection', times: 6 }),
  ],
  [
    'while the service refused the token',
    ({ service }, request) =>
      service.control.failNext({ request, failure: { status: 401 }, times: 2 }),
  ],
  [
    'while the account was signed out',
    ({ interceptNext }, request) =>
      interceptNext(request, () =>
        err({ code: GlobalErrCode.AUTH_REFRESH_TOKEN_EXPIRED, reason: 'Signed out' }),
      ),
  ],
])('finds a stored file if the upload has begun %s', async (_, failList) => {
  await using test = await startTestSdk();
  const { control } = test.service;
  failList(test, 'DriveQueryFileList');
  control.failNext({ request: 'MMSSaveMimeItem', failure: 'badGateway' });
  append(test, new File(['north'], 'plan.txt'));
  expect(await lastTask(test)).toMatchObject({ status: 'SUCCESSFUL' });
  expect(test.sent('MMSSaveMimeItem')).toHaveLength(1);
});

it.each([
  ['tells when the network lets no file through', 'cutConnection', true],
  ['blames no network for a service that is down', { status: 503 }, false],
] as const)('%s', async (_, failure, isBlocked) => {
  await using test = await startTestSdk();
  hurry();
  test.service.control.failNext({ request: 'AttachmentUploadChunk', failure, times: 1000 });
  append(test, new File(['north'], 'plan.txt'));
  const task = await lastTask(test);
  expect(task?.status).toBe('FAILED');
  expect(task?.error?.code === 'ATTACHMENT_UPLOAD_BLOCKED').toBe(isBlocked);
});

it('finds a stored file at a later retry, if the connection was lost for too long to look', async () => {
  await using test = await startTestSdk();
  const { control } = test.service;
  const plan = new File(['north'], 'plan.txt');
  append(test, plan);
  await lastTask(test);
  hurry();

  test.interceptNext('MMSSaveMimeItem', async (send) => {
    await send();
    control.failNext({ request: 'DriveQueryFileList', failure: 'cutConnection', times: 1000 });
    return err({
      code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR,
      reason: 'The response got lost',
    });
  });
  append(test, plan);
  expect(await lastTask(test)).toMatchObject({ status: 'FAILED' });
  control.reset({});
  const { driveUploader } = test.sdk.driveSDK;
  driveUploader.retryFile(driveUploader.value.uploadTaskList.at(-1)?.id ?? '');
  expect(await lastTask(test)).toMatchObject({ status: 'SUCCESSFUL' });
  expect(test.sent('MMSSaveMimeItem')).toHaveLength(2);
});
