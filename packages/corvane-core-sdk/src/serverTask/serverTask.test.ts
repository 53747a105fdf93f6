import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { findMailBySubject, startTestSdk, unwrap } from 'corvane-testing/node';
import { unzipSync } from 'fflate';
import { afterEach, expect, it, vi } from 'vitest';
import { polling } from './polling.ts';

afterEach(() => vi.useRealTimers());

it('downloads two attachments as one zip, not an older package of the same mail', async () => {
  await using t = await startTestSdk();
  const { mailId } = await findMailBySubject(t.client, 'August figures');
  unwrap(
    await t.client.request('CreatePackageAttachmentsTask', { mailId, attachmentIds: '["1"]' }),
  );
  for (const key of ['CreatePackageAttachmentsTask', 'GetAllTaskList', 'GetAllTaskList'] as const) {
    t.interceptNext(key, async (send) =>
      ok({ taskList: unwrap(await send()).taskList?.toReversed() }),
    );
  }

  const { downloadUrl } = unwrap(
    await t.sdk.mailSDK.packageAndDownloadAttachments({
      mailId,
      attachmentsIdList: ['1', '2'],
      mailSubject: 'Q&A 1',
    }),
  );

  expect(downloadUrl).toMatch(
    /\/attachment\/download\?ri=[^&]+&m=[^&]+&e=[^&]+&t=[^&]+&f=[^&]+&n=Q%26A%201\.zip&ext=zip$/,
  );
  const authorization = `Bearer ${unwrap(await t.deps.accessTokenManager.getAccessToken())}`;
  const zip = await (await fetch(downloadUrl, { headers: { authorization } })).bytes();
  expect(Object.keys(unzipSync(zip))).toEqual(['August figures.csv', 'Hours per ship.png']);
});

it.each([
  ['FAILED', GlobalErrCode.SERVER_TASK_FAILED],
  ['SUCCESSFUL', GlobalErrCode.ATTACHMENT_PACKAGE_DOWNLOAD_TASK_NO_TEMPURL],
  ['IN_PROGRESS', GlobalErrCode.SERVER_TASK_POLLING_TIMEOUT],
])('reports a package that stays %s without a file', async (status, code) => {
  await using t = await startTestSdk();
  const taskList = [
    {
      id: '1',
      status,
      taskType: 'PackAttachmentsRequest',
      packAttachmentsTaskReq: { mailId: 'm' },
    },
  ];
  t.interceptNext('CreatePackageAttachmentsTask', () => ok({ taskList }));
  for (let poll = 0; poll < 100; poll += 1)
    t.interceptNext('GetAllTaskList', () => ok({ taskList }));
  vi.useFakeTimers();

  const packing = t.sdk.mailSDK.packageAndDownloadAttachments({
    mailId: 'm',
    attachmentsIdList: ['1'],
  });
  await vi.runAllTimersAsync();
  vi.useRealTimers();

  expect((await packing).value).toMatchObject({ code });
});

it('reports infected attachments only when all were scanned', async () => {
  await using t = await startTestSdk();
  const { scanMailAttachments, importEmlFile, getMailDetailAsync } = t.sdk.mailSDK;
  const eml = [
    'From: ann@pilots.example',
    'Subject: Infected',
    'Content-Type: application/zip',
    'Content-Disposition: attachment; filename=a.zip',
    '',
    'EICAR-STANDARD-ANTIVIRUS-TEST-FILE',
  ];
  unwrap(await importEmlFile({ folderId: '2', file: new File([eml.join('\r\n')], 'a.eml') }));
  const mail = unwrap(await getMailDetailAsync(await findMailBySubject(t.client, 'Infected')));
  expect(unwrap(await scanMailAttachments(mail))).toEqual({ riskAttachmentIdList: ['1'] });

  const attachList = mail.attachList.flatMap((file) => [
    file,
    { ...file, attachmentId: 'unknown' },
  ]);
  expect((await scanMailAttachments({ ...mail, attachList })).value).toMatchObject({
    code: GlobalErrCode.ATTACHMENT_REPORT_VIRUS_EXIST_ITEM_SCANNED_NO_RESULT,
  });
});

it('polls with doubling waits up to a cap, and continues where it was stopped', () => {
  vi.useFakeTimers({ now: 0 });
  const times: number[] = [];
  const timer = polling({
    maxPollingCount: 4,
    baseTimeFactor: 100,
    maxIntervalTime: 500,
    callback: () => times.push(Date.now()),
  });
  timer.start();
  vi.advanceTimersByTime(300);
  timer.stop();
  vi.advanceTimersByTime(700);
  timer.start();
  vi.runAllTimers();
  expect(times).toEqual([100, 300, 1500]);
});

it('follows a task on after a poll that failed', async () => {
  await using t = await startTestSdk();
  const { mailId } = await findMailBySubject(t.client, 'August figures');
  for (const _ of [1, 2, 3]) {
    t.interceptNext('GetAllTaskList', () => err({ code: 'http:503', reason: 'Down' }));
  }
  const packing = t.sdk.mailSDK.packageAndDownloadAttachments({
    mailId,
    attachmentsIdList: ['1', '2'],
  });
  expect(unwrap(await packing).downloadUrl).toContain('/attachment/download');
  expect(t.sent('GetAllTaskList').length).toBeGreaterThan(3);
});
