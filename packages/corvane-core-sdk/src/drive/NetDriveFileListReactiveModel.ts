import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { DriveFileItem } from 'corvane-request-routes';
import { PagedListReactiveModel, type PagedListValue } from '../base/PagedListReactiveModel.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { getStorageTypeByNetDriveType, NetDriveType } from './driveTypes.ts';

export const NetDrivePageSize = 100;

export interface NetDriveFileListParams {
  owner: string;
  driveType: NetDriveType;
  parentId?: string;
  tagId?: string;
  /** When present, replaces the folder and the tag. */
  keyword?: string;
  pageSize?: number;
}

export type NetDriveFile = ReturnType<typeof convertResponseNetDriveFile>;

interface QueryTime {
  displayQueryTime: string;
}

export type NetDriveFileListValue = PagedListValue<NetDriveFile> & Partial<QueryTime>;

export function convertResponseNetDriveFile(item: DriveFileItem) {
  const { size, remainTime, expiresInSeconds, neverExpires, owner, parentId, path, creator } = item;
  return {
    fileId: item.id,
    fileName: item.subject,
    size,
    updateTime: item.clientExtraInfo?.encFullDisplayTime,
    remainTime,
    ...(expiresInSeconds !== undefined && { expiresInSeconds }),
    ...(neverExpires !== undefined && { neverExpires }),
    owner,
    parentId,
    path,
    isDir: Boolean(item.isDir),
    creator: creator && { displayName: creator.displayName, displayEmail: creator.displayEmail },
  };
}

export function getFileListQueryConditionByRMParams(
  params: NetDriveFileListParams,
): EitherResult<object> {
  const { keyword, tagId, parentId, owner: storageOwner, driveType } = params;
  if (keyword !== undefined) return ok({ keywords: [keyword], advancedSearch: true });
  if (tagId === undefined && parentId === undefined) {
    return err({
      code: GlobalErrCode.DRIVE_FILE_LIST_REQUEST_PARAMS_INVALID,
      reason: 'drive filelist request query params valid and request failed',
    });
  }
  return ok({
    tagId,
    parentId,
    storageOwner,
    storageType: getStorageTypeByNetDriveType(driveType),
  });
}

type Deps = Pick<SdkDeps, 'requestClient' | 'globalEventBus'>;

/** A folder, a tag or a search of a drive, reloaded on drive events. */
export class NetDriveFileListReactiveModel extends PagedListReactiveModel<NetDriveFile, QueryTime> {
  constructor({ requestClient, globalEventBus }: Deps, params: NetDriveFileListParams) {
    const { owner, driveType, parentId, pageSize = NetDrivePageSize } = params;
    super({
      reloadsFirstPageOnly: true,
      async fetchPage({ offset, cursor }) {
        const condition = getFileListQueryConditionByRMParams(params);
        if (condition.isErr()) return condition;
        const page = await requestClient.request('DriveQueryFileList', {
          storageOwner: owner,
          storageType: getStorageTypeByNetDriveType(driveType),
          query: JSON.stringify(condition.value),
          offset: String(offset),
          length: String(pageSize),
          ...(driveType === NetDriveType.FileTransferStation && { cursor }),
        });
        return page.applyOnOk(({ dataList = [], ...rest }) => ({
          entries: dataList.map(convertResponseNetDriveFile),
          total: rest.total,
          hasMore: rest.hasMore,
          nextCursor: rest.nextCursor,
          displayQueryTime: rest.displayQueryTime,
        }));
      },
    });

    type Place = { owner: string; driveType: string; folderId?: string };
    const inDrive = (it: Place) => it.owner === owner && it.driveType === driveType;
    const inFolder = (it: Place) => inDrive(it) && it.folderId === parentId;
    const isListed = (id: string) => this.value.entries.some(({ fileId }) => fileId === id);
    // What others share with the user keeps their address as its owner.
    const isSame = (it: Place & { fileId: string }, file: NetDriveFile) =>
      it.driveType === driveType &&
      file.fileId === it.fileId &&
      [file.owner, owner].includes(it.owner);
    const reloadIf = (isAffected: boolean) => void (isAffected && this.reload({ isSilence: true }));
    this.addCleanup(
      globalEventBus.subscribe({
        DriveFilesDelete: ({ files }) => {
          const isDeleted = (file: NetDriveFile) => files.some((it) => isSame(it, file));
          const isAffected = this.value.entries.some(isDeleted);
          this.removeEntries(isDeleted);
          reloadIf(isAffected);
        },
        DriveFilesAdd: ({ files }) => reloadIf(files.some(inFolder)),
        DriveFolderAdd: () => reloadIf(true),
        DriveFileInfoChange: ({ fileId, fileName }) => {
          if (fileName === undefined) return;
          // The load that sorts the list anew can take a while.
          const rename = (file: NetDriveFile) =>
            file.fileId === fileId ? { ...file, fileName } : file;
          this.patch({ entries: this.value.entries.map(rename) });
          reloadIf(true);
        },
        DriveFilesCopy: ({ destination }) => reloadIf(inFolder(destination)),
        DriveFilesMove: ({ source, destination }) =>
          reloadIf((inDrive(source) && source.fileIdList.some(isListed)) || inFolder(destination)),
      }),
    );
  }
}
