import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { NumericBoolean } from 'corvane-interface';
import { CreationGuard } from '../base/CreationGuard.ts';
import { type IsAdded, noteItems } from '../base/noteItems.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { withoutValue } from '../base/withoutValue.ts';
import { type DriveAddress, netDiskOf, toStorage } from './driveTypes.ts';
import { isNamedAfter, listNamesakes } from './listNamesakes.ts';

type Deps = Pick<SdkDeps, 'requestClient' | 'globalEventBus'>;

export type DriveFileReference = DriveAddress & { fileId: string };
export type DriveDeleteError = BasicError & { failedFiles: DriveFileReference[] };

export interface DriveTransfer {
  source: DriveAddress & { fileIdList: readonly string[]; fileNames: readonly string[] };
  destination: DriveAddress & { folderId: string };
}

const creations = new CreationGuard<string>();
const copies = new CreationGuard<IsAdded>();

const emptyName = (reason: string) => err({ code: GlobalErrCode.DRIVE_FILE_NAME_EMPTY, reason });

/**
 * Deletes one item after another, and carries on after a failure. `onProgress` is called with how many
 * have had their turn.
 */
export async function deleteNetDriveFiles(
  { requestClient, globalEventBus }: Deps,
  {
    files,
    onProgress,
  }: { files: readonly DriveFileReference[]; onProgress?: (handledCount: number) => void },
): Promise<EitherResult<undefined, DriveDeleteError>> {
  const deleted: DriveFileReference[] = [];
  const failedFiles: DriveFileReference[] = [];
  let message: string | undefined;
  for (const file of files) {
    const response = await requestClient.request('DriveDeleteFiles', {
      ...toStorage(file),
      opTarget: JSON.stringify({ items: [file.fileId] }),
      op: 'delete_permanent',
    });
    (response.isOk() ? deleted : failedFiles).push(file);
    if (response.isErr()) message = response.value.message;
    onProgress?.(deleted.length + failedFiles.length);
  }
  globalEventBus.emit('DriveFilesDelete', { files: deleted });
  if (failedFiles.length === 0) return ok();
  const reason = `Delete ${failedFiles.length} net drive file(s) fail`;
  return err({ code: GlobalErrCode.DRIVE_DELETE_FILE_ERROR, reason, failedFiles, message });
}

export async function createNetDriveFolder(
  { requestClient, globalEventBus }: Deps,
  params: { folderName: string; parentId: string; owner: string },
): Promise<EitherResult<undefined>> {
  const folderName = params.folderName.trim();
  if (!folderName) return emptyName('netDrive folder empty');
  const { owner, parentId } = params;
  const drive = netDiskOf(owner);
  const created = await creations.create<unknown>(globalEventBus, {
    content: JSON.stringify([owner, parentId, folderName]),
    sent: folderName,
    async find() {
      const found = await requestClient.request('DriveQueryFileList', {
        ...drive,
        query: JSON.stringify({ keywords: [folderName], advancedSearch: true }),
        offset: '0',
        length: '100',
      });
      return found.applyOnOk(
        ({ dataList = [] }) =>
          dataList.find(
            (item) => item.isDir && item.subject === folderName && item.parentId === parentId,
          )?.id,
      );
    },
    save: async (id) =>
      id === undefined
        ? requestClient.request('MMSSaveMimeItem', {
            ...drive,
            itemData: JSON.stringify({ isDir: true, subject: folderName, parentId }),
          })
        : ok(),
  });
  if (created.isOk()) globalEventBus.emit('DriveFolderAdd', { folderName });
  return withoutValue(created);
}

/** Leaves a name or description that isn't given unchanged. */
export async function saveNetDriveFolderInfo(
  deps: Deps,
  params: { owner: string; folderId: string; folderName?: string; folderDescription?: string },
): Promise<EitherResult<undefined>> {
  const { owner, folderId: id } = params;
  const subject = params.folderName?.trim();
  const summary = params.folderDescription?.trim();
  if (subject === '') return emptyName('netDrive folder name empty');
  const storage = netDiskOf(owner);
  const item = { id, isDir: true, owner, cjType: storage.storageType, subject, summary };
  const itemData = JSON.stringify(item);
  const response = await deps.requestClient.request('DriveSaveFolderInfo', {
    ...storage,
    itemData,
  });
  if (response.isErr()) return response;
  deps.globalEventBus.emit('DriveFileInfoChange', {
    fileId: id,
    ...(subject !== undefined && { fileName: subject }),
    ...(summary !== undefined && { fileDescription: summary }),
  });
  return ok();
}

export async function renameNetDriveFile(
  deps: Deps,
  params: DriveFileReference & { fileName: string; isDir: boolean },
): Promise<EitherResult<undefined>> {
  const { fileId, isDir } = params;
  const fileName = params.fileName.trim();
  if (!fileName) return emptyName('netDrive file name empty');
  const result = await deps.requestClient.request('DriveRenameFile', {
    ...toStorage(params),
    itemData: JSON.stringify({ id: fileId, subject: fileName, isDir }),
  });
  if (result.isOk()) deps.globalEventBus.emit('DriveFileInfoChange', { fileId, fileName });
  return withoutValue(result);
}

export async function copyNetDriveFiles(deps: Deps, transfer: DriveTransfer) {
  const { source, destination } = transfer;
  const list = () => listNamesakes(deps, destination, source.fileNames);
  const noted = await noteItems(list);
  if (noted.isErr()) return noted;
  const copied = await copies.create<unknown, true>(deps.globalEventBus, {
    content: JSON.stringify(transfer),
    lookalikes: JSON.stringify([destination, source.fileNames]),
    sent: noted.value,
    find: async (isAdded) =>
      (await list()).applyOnOk((items) => {
        const added = items?.filter(isAdded);
        const isCopied = (name: string) => added?.some((item) => isNamedAfter(item, name));
        return source.fileNames.every(isCopied) || undefined;
      }),
    save: async (isCopied) => (isCopied ? ok() : requestTransfer(deps, 'copy', transfer)),
  });
  if (copied.isOk()) deps.globalEventBus.emit('DriveFilesCopy', { destination });
  return withoutValue(copied);
}

export async function moveNetDriveFiles(deps: Deps, transfer: DriveTransfer) {
  const result = await requestTransfer(deps, 'move', transfer);
  if (result.isOk()) deps.globalEventBus.emit('DriveFilesMove', transfer);
  return result;
}

async function requestTransfer(
  { requestClient }: Deps,
  op: 'copy' | 'move',
  { source, destination }: DriveTransfer,
): Promise<EitherResult<undefined>> {
  const response = await requestClient.request('DriveOperateFiles', {
    ...toStorage(source),
    opTarget: JSON.stringify({ items: source.fileIdList }),
    opContext: JSON.stringify({ ...toStorage(destination), parentId: destination.folderId }),
    op,
  });
  return withoutValue(response);
}

interface ShareChange {
  fileId: string;
  owner: string;
  recipientsEmails: readonly string[];
}

/** Grants read access. The service may accept some recipients and refuse others. */
export const shareNetDriveFile = (deps: Deps, change: ShareChange) =>
  changeShare(deps, change, NumericBoolean.True);

/** Takes the access back. */
export const unshareNetDriveFile = (deps: Deps, change: ShareChange) =>
  changeShare(deps, change, NumericBoolean.False);

async function changeShare(
  deps: Deps,
  { fileId, owner, recipientsEmails }: ShareChange,
  isShare: NumericBoolean,
) {
  if (recipientsEmails.length === 0) {
    const code = GlobalErrCode.DRIVE_SHARE_FILE_ADDRESSES_EMPTY;
    return err<BasicError>({ code, reason: 'recipientsEmails empty' });
  }
  const response = await deps.requestClient.request('DriveShareFile', {
    ...netDiskOf(owner),
    shareObject: fileId,
    addresses: JSON.stringify(recipientsEmails),
    perm: 'read-only',
    isShare,
  });
  return response.applyOnOk(({ successList = [], failList = [], msg }) => ({
    successRecipientsEmailsList: successList.map(({ email }) => email),
    failRecipientsEmailsList: failList.map(({ email }) => email),
    msg,
  }));
}
