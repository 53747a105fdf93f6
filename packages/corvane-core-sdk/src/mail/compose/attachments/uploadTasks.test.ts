/*
 * Checks big uploads in Node against a simulated service: that a file is stored only once when the
 * response to its last request is lost, and that nothing is created before the access policy is
 * known. The intercepted request really reaches the service and only its response is replaced by a
 * network error, so the client can't tell whether the file exists. Counting the save requests then
 * shows whether it looked for the file or sent it again.
 */
import { err, GlobalErrCode } from 'corvane-err-utils';
import { startTestSdk } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { MailAttachmentUploader } from './MailAttachmentUploader.ts';

it('attaches a big file although the connection takes the last response with it', async () => {
  await using test = await startTestSdk();
  const { control } = test.service;
  test.interceptNext('MMSSaveMimeItem', async (send) => {
    // The service stores the file here. Returning the error without this call would test a request
    // that never arrived.
    await send();
    // Scheduled only after the save, so that listings made before it are not affected. The search
    // for the stored file fails twice before it can succeed.
    control.failNext({ request: 'DriveQueryFileList', failure: 'cutConnection', times: 2 });
    return err({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason: 'No connection' });
  });
  const uploader = new MailAttachmentUploader(test.deps);
  uploader.appendAttachment(new File(['north'], 'survey.zip'), { forceAsBigAttachment: true });
  await expect.poll(() => uploader.hasPendingTask(), { timeout: 10_000 }).toBe(false);
  expect(uploader.getAttachments()).toMatchObject([{ status: 'SUCCESSFUL' }]);
  // A second save would mean that the file was stored again instead of found.
  expect(test.sent('MMSSaveMimeItem')).toHaveLength(1);
});

it('finds a big file at a retry that was stored without a response', async () => {
  await using test = await startTestSdk();
  test.interceptNext('MMSSaveMimeItem', async (send) => {
    await send();
    // A 403 is a response, not a lost connection, so the search ends the run as `FAILED` and
    // leaves the file to the retry.
    const failure = { status: 403 };
    test.service.control.failNext({ request: 'DriveQueryFileList', failure });
    return err({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason: 'No connection' });
  });
  const uploader = new MailAttachmentUploader(test.deps);
  const statusOf = () => uploader.getAttachments()[0]?.status;
  uploader.appendAttachment(new File(['north'], 'survey.zip'), { forceAsBigAttachment: true });
  await expect.poll(statusOf, { timeout: 10_000 }).toBe('FAILED');
  // The retry can recognise the stored file because `createBigUploadTask` keeps its `attempts`
  // from one run to the next.
  uploader.retryAttachment(uploader.getAttachments()[0]?.id ?? '');
  await expect.poll(statusOf, { timeout: 10_000 }).toBe('SUCCESSFUL');
  expect(test.sent('MMSSaveMimeItem')).toHaveLength(1);
});

it.each([
  ['uploads', [], 'SUCCESSFUL'],
  ['refuses', ['DENY_LOCAL_ATTACHMENT_UPLOAD'], 'FAILED'],
] as const)('%s a file once it is known whether that is allowed', async (_, deniedAccess, end) => {
  await using test = await startTestSdk();
  const { control } = test.service;
  control.setPolicy({ email: test.email, deniedAccess: [...deniedAccess] });
  const request = 'ConditionalAccessCheckMyAccesses';
  // The policy request stays unanswered until `release`, which keeps the policy at `loading`.
  control.hold({ request });
  const uploader = new MailAttachmentUploader(test.deps);
  uploader.appendAttachment(new File(['north'], 'survey.zip'), { forceAsBigAttachment: true });
  await expect.poll(() => control.countRequests({})[request]).toBe(1);
  expect(uploader.hasPendingTask()).toBe(true);
  // A request that was never sent has no entry in the counts, hence `undefined` and not 0.
  expect(control.countRequests({}).AttachmentCreateFile).toBeUndefined();
  control.release({ request });
  await expect.poll(() => uploader.getAttachments()[0]?.status).toBe(end);
});
