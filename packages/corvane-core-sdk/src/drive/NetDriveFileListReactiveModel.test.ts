import { err } from 'corvane-err-utils';
import { sampleEmail as owner, startTestSdk, whenLoaded } from 'corvane-testing/node';
import { expect, it } from 'vitest';

const drive = { owner, driveType: 'NetDisk' } as const;

it('pages through a folder, and counts anew after the reload that a deletion starts', async () => {
  await using t = await startTestSdk();
  const list = t.sdk.driveSDK.getNetDriveFileListRM({ ...drive, parentId: '/#user/', pageSize: 1 });
  const names = () => list.value.entries.map(({ fileName }) => fileName);
  // A model without listeners stops following events.
  list.onUpdate(() => undefined);
  await whenLoaded(list);
  await list.loadMore();
  await list.loadMore();
  expect(names()).toEqual(['Contracts', 'Crane 7', 'Shift plans']);

  const fileId = list.value.entries[2]?.fileId ?? '';
  t.sdk.eventBus.emit('DriveFilesDelete', { files: [{ ...drive, fileId }] });
  await list.loadMore();
  expect(names()).toEqual(['Contracts', 'Crane 7']);
  expect(list.value).toMatchObject({ total: 8, hasMore: true });
});

it('shows a new name and a deletion before the list has loaded again', async () => {
  await using t = await startTestSdk();
  const { driveSDK } = t.sdk;
  const list = driveSDK.getNetDriveFileListRM({ ...drive, parentId: '/#user/' });
  list.onUpdate(() => undefined);
  const [first, second] = (await whenLoaded(list)).entries;
  if (!first || !second) throw new Error('The drive is empty');
  t.service.control.hold({ request: 'DriveQueryFileList' });
  await driveSDK.renameNetDriveFile({ ...drive, ...first, fileName: 'Zebra' });
  expect(list.value.entries[0]).toEqual({ ...first, fileName: 'Zebra' });
  await driveSDK.deleteNetDriveFiles({ files: [{ ...drive, fileId: second.fileId }] });
  expect(list.value.entries).not.toContainEqual(second);
  t.service.control.release({ request: 'DriveQueryFileList' });
  expect((await whenLoaded(list)).entries.at(1)?.fileName).toBe('Zebra');
});

it('keeps the pages in view when it loads again after a refused change', async () => {
  await using t = await startTestSdk();
  const { driveSDK } = t.sdk;
  const list = driveSDK.getNetDriveFileListRM({ ...drive, parentId: '/#user/', pageSize: 1 });
  list.onUpdate(() => undefined);
  await whenLoaded(list);
  await list.loadMore();
  await list.loadMore();
  const before = list.value.entries;
  const { fileId = '', isDir = false } = before[2] ?? {};
  t.interceptNext('DriveRenameFile', () => err({ code: 'refused', reason: 'Refused' }));
  await driveSDK.renameNetDriveFile({ ...drive, fileId, isDir, fileName: 'Contracts' });
  await expect.poll(() => list.value.entries).not.toBe(before);
  expect(list.value.entries).toEqual(before);
});

it('searches the whole drive, and refuses a query without a folder, tag or keyword', async () => {
  await using t = await startTestSdk();
  const { getNetDriveFileListRM } = t.sdk.driveSDK;
  const search = getNetDriveFileListRM({ ...drive, parentId: '/#user/', keyword: 'pilot' });
  const invalid = getNetDriveFileListRM(drive);
  await whenLoaded(search);
  expect(search.value).toMatchObject({
    entries: [{ path: '/Contracts/Pilotage agreement.pdf' }],
    hasMore: false,
  });
  expect(invalid.value.error?.code).toBe('DRIVE_FILE_LIST_REQUEST_PARAMS_INVALID');
});

it("pages through the transfer station by the gateway's cursor", async () => {
  await using t = await startTestSdk();
  const graySwitches = { gray_enable_big_attach_item_query: 'true' };
  t.service.control.setPolicy({ email: owner, graySwitches });
  const station = { owner, driveType: 'FileTransferStation', parentId: '/#user/' } as const;
  const list = t.sdk.driveSDK.getNetDriveFileListRM({ ...station, pageSize: 1 });
  expect(await whenLoaded(list)).toMatchObject({ hasMore: true, total: undefined });
  await list.loadMore();
  const [first, second] = list.value.entries;
  expect(list.value).toMatchObject({ hasMore: false, entries: { length: 2 } });
  expect(second?.fileId).not.toBe(first?.fileId);
  expect(second?.remainTime).toBeGreaterThan(0);
});
