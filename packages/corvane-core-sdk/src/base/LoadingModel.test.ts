import { err } from 'corvane-err-utils';
import { sampleEmail as owner, startTestSdk, whenLoaded } from 'corvane-testing/node';
import { expect, it, onTestFinished } from 'vitest';

it('keeps what is shown when a visible reload fails, whatever is loaded', async () => {
  const t = await startTestSdk();
  onTestFinished(t.stop);
  const { driveSDK, mailSDK, settingsSDK, templateSDK } = t.sdk;
  const drive = { owner, driveType: 'NetDisk', parentId: '/#user/' } as const;
  const models = [
    ['DriveQueryFileList', driveSDK.getNetDriveFileListRM(drive)],
    ['MailQueryAuditMailList', mailSDK.getMailAuditListRM('pending')],
    ['GetRecentUsedTemplateList', templateSDK.getRecentTemplateList()],
    ['SettingGetDeviceList', settingsSDK.getDeviceListRM()],
  ] as const;
  for (const [key, model] of models) {
    const before = await whenLoaded<{ isLoading: boolean }>(model);
    t.interceptNext(key, () => err({ code: 'http:503', reason: 'Down' }));
    await model.reload();
    expect(model.value).toMatchObject({ ...before, error: { code: 'http:503' } });
    await model.reload();
    expect(model.value).toEqual(before);
  }
});
