import { err } from 'corvane-err-utils';
import {
  colleagueEmail,
  connectTestSdk,
  sampleEmail as owner,
  startTestSdk,
  type TestSdk,
  unwrap,
  whenLoaded,
} from 'corvane-testing/node';
import { expect, it } from 'vitest';
import type { NetDriveFileListParams } from './NetDriveFileListReactiveModel.ts';

const drive = { owner, driveType: 'NetDisk' } as const;
const root = '/#user/';
const group = 'quay4@northmere.example';

async function openList(
  { sdk, email }: Pick<TestSdk, 'sdk' | 'email'>,
  params: Partial<NetDriveFileListParams> = {},
) {
  const query = { ...drive, owner: email, parentId: root, ...params };
  const model = sdk.driveSDK.getNetDriveFileListRM(query);
  model.onUpdate(() => undefined);
  await whenLoaded(model);
  return {
    model,
    names: () => model.value.entries.map(({ fileName }) => fileName),
    idOf: (name: string) => model.value.entries.find((it) => it.fileName === name)?.fileId ?? '',
  };
}

it('creates, renames and describes a folder under trimmed names, and refuses blank ones', async () => {
  await using t = await startTestSdk();
  const { driveSDK } = t.sdk;
  const list = await openList(t);
  unwrap(await driveSDK.createNetDriveFolder({ owner, parentId: root, folderName: ' R&D ' }));
  await expect.poll(list.names).toContain('R&D');
  const folderId = list.idOf('R&D');
  const folder = { ...drive, fileId: folderId, isDir: true };

  const changes = t.collectEvents('DriveFileInfoChange');
  unwrap(await driveSDK.renameNetDriveFile({ ...folder, fileName: 'Research ' }));
  unwrap(await driveSDK.saveNetDriveFolderInfo({ owner, folderId, folderDescription: ' Ideas' }));
  const refusals = await Promise.all([
    driveSDK.createNetDriveFolder({ owner, parentId: root, folderName: ' ' }),
    driveSDK.renameNetDriveFile({ ...folder, fileName: '' }),
    driveSDK.saveNetDriveFolderInfo({ owner, folderId, folderName: ' ' }),
  ]);
  for (const { value } of refusals) expect(value?.code).toBe('DRIVE_FILE_NAME_EMPTY');
  expect((await driveSDK.renameNetDriveFile({ ...folder, fileName: 'crane 7' })).isErr()).toBe(
    true,
  );

  expect(changes).toStrictEqual([
    { fileId: folderId, fileName: 'Research' },
    { fileId: folderId, fileDescription: 'Ideas' },
  ]);
  expect(unwrap(await driveSDK.getNetDriveFolderInfo({ owner, folderId }))).toMatchObject({
    name: 'Research',
    description: 'Ideas',
    subItemCount: 0,
  });
});

it('carries on deleting after a failure, and reports both halves', async () => {
  await using t = await startTestSdk();
  const list = await openList(t);
  const files = [list.idOf('Contracts'), 'gone', list.idOf('Berth plan.csv')].map((fileId) => ({
    ...drive,
    fileId,
  }));
  const events = t.collectEvents('DriveFilesDelete');
  expect((await t.sdk.driveSDK.deleteNetDriveFiles({ files })).value).toMatchObject({
    code: 'DRIVE_DELETE_FILE_ERROR',
    reason: 'Delete 1 net drive file(s) fail',
    message: 'This item no longer exists.',
    failedFiles: [files[1]],
  });
  expect(events).toEqual([{ files: [files[0], files[2]] }]);
  await expect.poll(list.names).not.toContain('Contracts');
  expect((await openList(t, { keyword: 'pilotage' })).names()).toEqual([]);
});

it('tries again for the first file only while the service is out of reach', async () => {
  await using t = await startTestSdk();
  const files = ['a', 'b', 'c'].map((fileId) => ({ ...drive, fileId }));
  const { control } = t.service;
  control.failNext({ request: 'DriveDeleteFiles', failure: 'cutConnection', times: 9 });
  const deleted = await t.sdk.driveSDK.deleteNetDriveFiles({ files });
  expect(deleted.value).toMatchObject({ failedFiles: files });
  expect(control.countRequests({}).DriveDeleteFiles).toBe(5);
});

it('neither skips nor keeps a row when the reload after a deletion fails', async () => {
  await using t = await startTestSdk();
  const parentId = t.service.control.fillDrive({ email: owner, folderName: 'Logs', files: 30 });
  const list = await openList(t, { parentId, pageSize: 12 });
  const files = list.model.value.entries.slice(0, 10).map(({ fileId }) => ({ ...drive, fileId }));
  const failNextLoad = () =>
    t.interceptNext('DriveQueryFileList', async () => err({ code: 'http:503', reason: 'Down' }));
  failNextLoad();
  unwrap(await t.sdk.driveSDK.deleteNetDriveFiles({ files }));
  await expect.poll(() => list.model.value.error?.code).toBe('http:503');
  failNextLoad();
  await list.model.loadMore();
  expect(list.names()).toHaveLength(2);

  while (list.model.value.hasMore) await list.model.loadMore();
  expect(list.names()).toEqual([...Array(20).keys()].map((n) => `Log 000${n + 11}.txt`));
});

it('copies and moves between drives, with lists and usage following', async () => {
  await using t = await startTestSdk();
  const { driveSDK } = t.sdk;
  const [mine, ours] = [await openList(t), await openList(t, { owner: group })];
  const usage = driveSDK.getNetDriveStorageInfoRM(group, 'corvane_mt_netdisk');
  usage.onUpdate(() => undefined);
  await whenLoaded(usage);
  const used = () => usage.value.storageInfo?.usedByte ?? 0;
  const before = used();
  const folderId = mine.idOf('Contracts');
  const { sizeByte } = unwrap(await driveSDK.getNetDriveFolderInfo({ owner, folderId }));
  const source = { ...drive, fileIdList: [folderId], fileNames: ['Contracts'] };
  const destination = { ...drive, owner: group, folderId: root };

  const archiveId = (await openList(t, { parentId: folderId })).idOf('Archive');
  const archive = { ...drive, folderId: archiveId };
  expect((await driveSDK.moveNetDriveFiles({ source, destination: archive })).isErr()).toBe(true);
  unwrap(await driveSDK.copyNetDriveFiles({ source, destination }));
  await expect.poll(used).toBe(before + sizeByte);
  unwrap(await driveSDK.moveNetDriveFiles({ source, destination }));
  await expect.poll(used).toBe(before + 2 * sizeByte);
  await expect.poll(mine.names).not.toContain('Contracts');
  await expect.poll(ours.names).toEqual(expect.arrayContaining(['Contracts', 'Contracts (2)']));
  expect(unwrap(await driveSDK.getNetDriveFolderPath({ ...archive, owner: group }))).toEqual([
    { id: folderId, name: 'Contracts (2)' },
    { id: archiveId, name: 'Archive' },
  ]);
});

it.each([420, 6000])(
  'finds the copies whose response got lost among %d files, and makes others when asked again',
  async (files) => {
    await using t = await startTestSdk();
    const mine = await openList(t);
    const fileNames = ['Contracts', 'Crane 7'];
    const source = { ...drive, fileIdList: fileNames.map(mine.idOf), fileNames };
    const folderId = t.service.control.fillDrive({ email: owner, folderName: 'Logs', files });
    const copy = () =>
      t.sdk.driveSDK.copyNetDriveFiles({ source, destination: { ...drive, folderId } });
    const countCopies = async () =>
      unwrap(await t.sdk.driveSDK.getNetDriveFolderInfo({ owner, folderId })).subItemCount;
    const loseResponse = (failure: 'badGateway' | 'gatewayTimeout') =>
      t.service.control.failNext({ request: 'DriveOperateFiles', failure });

    const before = await countCopies();
    unwrap(await copy());
    const size = (await countCopies()) - before;
    loseResponse('badGateway');
    unwrap(await copy());
    expect(await countCopies()).toBe(before + 2 * size);
    loseResponse('gatewayTimeout');
    expect((await copy()).isErr()).toBe(true);
    unwrap(await copy());
    expect(await countCopies()).toBe(before + 3 * size);
  },
);

it('copies into a large folder without listing all of it', async () => {
  await using t = await startTestSdk();
  const mine = await openList(t);
  const fileNames = ['Crane 7'];
  const source = { ...drive, fileIdList: fileNames.map(mine.idOf), fileNames };
  const folderId = t.service.control.fillDrive({ email: owner, folderName: 'Logs', files: 3000 });
  const before = t.sent('DriveQueryFileList').length;
  unwrap(await t.sdk.driveSDK.copyNetDriveFiles({ source, destination: { ...drive, folderId } }));
  expect(t.sent('DriveQueryFileList').length - before).toBeLessThan(5);
});

it('moves, renames and deletes although each first response is lost', async () => {
  await using t = await startTestSdk();
  const { driveSDK } = t.sdk;
  const mine = await openList(t);
  const plans = await openList(t, { parentId: mine.idOf('Shift plans') });
  const fileId = mine.idOf('Handover notes.txt');
  const source = { ...drive, fileIdList: [fileId], fileNames: ['Handover notes.txt'] };
  const destination = { ...drive, folderId: mine.idOf('Shift plans') };
  const loseResponse = (request: 'DriveOperateFiles' | 'DriveRenameFile' | 'DriveDeleteFiles') =>
    t.service.control.failNext({ request, failure: 'badGateway' });

  loseResponse('DriveOperateFiles');
  unwrap(await driveSDK.moveNetDriveFiles({ source, destination }));
  await expect.poll(plans.names).toContain('Handover notes.txt');
  loseResponse('DriveRenameFile');
  const rename = { ...drive, fileId, fileName: 'Notes.txt', isDir: false };
  unwrap(await driveSDK.renameNetDriveFile(rename));
  await expect.poll(plans.names).toContain('Notes.txt');
  loseResponse('DriveDeleteFiles');
  unwrap(await driveSDK.deleteNetDriveFiles({ files: [{ ...drive, fileId }] }));
  await expect.poll(plans.names).not.toContain('Notes.txt');
});

it('grants read access by sharing, until the owner takes it back or the recipient gives it up', async () => {
  await using t = await startTestSdk();
  const other = await connectTestSdk(t.service, colleagueEmail);
  const { driveSDK } = t.sdk;
  const fileId = (await openList(t)).idOf('Contracts');
  const readAsOther = async () => (await openList(other, { parentId: fileId })).names();
  expect(await readAsOther()).toEqual([]);

  const empty = await driveSDK.shareNetDriveFile({ owner, fileId, recipientsEmails: [] });
  expect(empty.value).toMatchObject({ code: 'DRIVE_SHARE_FILE_ADDRESSES_EMPTY' });
  const recipientsEmails = [colleagueEmail, 'stranger@elsewhere.example'];
  expect(
    unwrap(await driveSDK.shareNetDriveFile({ owner, fileId, recipientsEmails })),
  ).toMatchObject({
    successRecipientsEmailsList: [colleagueEmail],
    failRecipientsEmailsList: ['stranger@elsewhere.example'],
  });
  expect(await readAsOther()).toContain('Archive');
  unwrap(await driveSDK.unshareNetDriveFile({ owner, fileId, recipientsEmails }));
  expect(await readAsOther()).toEqual([]);
  unwrap(await driveSDK.shareNetDriveFile({ owner, fileId, recipientsEmails }));
  const rename = { ...drive, fileId, fileName: 'Mine', isDir: true };
  expect((await other.sdk.driveSDK.renameNetDriveFile(rename)).isErr()).toBe(true);

  const shared = await openList(other, { parentId: '/#user/fromshare/' });
  expect(shared.names()).toContain('Contracts');
  unwrap(await other.sdk.driveSDK.deleteNetDriveFiles({ files: [{ ...drive, fileId }] }));
  await expect.poll(shared.names).not.toContain('Contracts');
  expect(await readAsOther()).toEqual([]);
  expect(unwrap(await driveSDK.getNetDriveFileInfo({ owner, fileId }))).toEqual({
    shareInfo: { recipientList: [] },
  });
});

it("saves a mail's attachment into a folder", async () => {
  await using t = await startTestSdk();
  const from = { email: 'pilot@harbour.example' };
  const mail = { email: owner, from, subject: 'Tides', fileNames: ['Tides.txt'] };
  const mailId = t.service.control.receiveMail(mail);
  const [attachment] = unwrap(await t.sdk.mailSDK.getMailDetailAsync({ mailId })).attachList;
  if (!attachment) throw new Error('The mail has no attachment.');
  const netDriveFolderId = (await openList(t)).idOf('Shift plans');
  const folder = await openList(t, { parentId: netDriveFolderId });

  const save = () => t.sdk.attachmentSDK.saveToNetDrive({ netDriveFolderId, attachment });
  unwrap(await save());
  await expect.poll(folder.names).toContain('Tides.txt');
  t.service.control.failNext({ request: 'AttachmentSaveToNetDrive', failure: 'badGateway' });
  unwrap(await save());
  const copies = () => folder.names().filter((name) => name.startsWith('Tides'));
  await expect.poll(copies).toEqual(['Tides (2).txt', 'Tides.txt']);
});
