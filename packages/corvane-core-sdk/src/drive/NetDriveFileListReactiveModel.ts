import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { DriveFileItem } from 'corvane-request-routes';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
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

export interface NetDriveFileListValue {
  entries: readonly NetDriveFile[];
  total?: number;
  hasMore: boolean;
  isLoading: boolean;
  error?: BasicError;
  displayQueryTime?: string;
}

const initValue: NetDriveFileListValue = { entries: [], hasMore: true, isLoading: false };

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

/** A folder, a tag or a search of a drive, loaded page by page and reloaded on drive events. */
export class NetDriveFileListReactiveModel extends ReactiveModel<NetDriveFileListValue> {
  private readonly deps: Deps;
  private readonly params: NetDriveFileListParams;
  private readonly versions = new VersionMutex();
  private readonly unsubscribe: () => void;
  private nextCursor: string | undefined;
  private runningReload: Promise<unknown> | undefined;
  /** The entries are known to differ from the service's, so their count is no valid offset. */
  private isOutdated = false;

  constructor(deps: Deps, params: NetDriveFileListParams) {
    super({ initValue });
    this.deps = deps;
    this.params = params;
    void this.loadMore();

    type Place = { owner: string; driveType: string; folderId?: string };
    const inDrive = (it: Place) => it.owner === params.owner && it.driveType === params.driveType;
    const inFolder = (it: Place) => inDrive(it) && it.folderId === params.parentId;
    const isListed = (id: string) => this.value.entries.some(({ fileId }) => fileId === id);
    // What others share with the user keeps their address as its owner.
    const isShown = (it: Place & { fileId: string }) =>
      it.driveType === params.driveType &&
      this.value.entries.some(
        ({ fileId, owner }) => fileId === it.fileId && [owner, params.owner].includes(it.owner),
      );
    const reloadIf = (isAffected: boolean) => void (isAffected && this.reload({ isSilence: true }));
    this.unsubscribe = deps.globalEventBus.subscribe({
      DriveFilesDelete: ({ files }) => reloadIf(files.some(isShown)),
      DriveFilesAdd: ({ files }) => reloadIf(files.some(inFolder)),
      DriveFolderAdd: () => reloadIf(true),
      DriveFileInfoChange: ({ fileName }) => reloadIf(fileName !== undefined),
      DriveFilesCopy: ({ destination }) => reloadIf(inFolder(destination)),
      DriveFilesMove: ({ source, destination }) =>
        reloadIf((inDrive(source) && source.fileIdList.some(isListed)) || inFolder(destination)),
    });
  }

  deactivate(): void {
    this.unsubscribe();
  }

  async loadMore(): Promise<EitherResult<undefined>> {
    // An offset counted before a deletion would skip files.
    while (this.runningReload && !this.value.isLoading) await this.runningReload;
    const { entries, hasMore, isLoading } = this.value;
    if (isLoading || !(hasMore || this.isOutdated)) return ok();
    this.setValue({ ...this.value, isLoading: true, error: undefined });
    // Outdated entries stay until the first page has replaced them.
    return this.isOutdated
      ? this.loadPageAfter([], undefined)
      : this.loadPageAfter(entries, this.nextCursor);
  }

  /** With `isSilence`, the current entries stay until the first page has arrived. */
  reload({ isSilence = false } = {}): Promise<EitherResult<undefined>> {
    this.isOutdated = isSilence;
    if (!isSilence) {
      this.nextCursor = undefined;
      this.setValue({ ...initValue, isLoading: true });
    }
    const reload = this.loadPageAfter([], undefined).finally(() => {
      if (this.runningReload === reload) this.runningReload = undefined;
    });
    this.runningReload = reload;
    return reload;
  }

  private async loadPageAfter(
    held: readonly NetDriveFile[],
    cursor: string | undefined,
  ): Promise<EitherResult<undefined>> {
    const { owner, driveType, pageSize = NetDrivePageSize } = this.params;
    const ticket = this.versions.update();
    const condition = getFileListQueryConditionByRMParams(this.params);
    const page = condition.isErr()
      ? condition
      : await this.deps.requestClient.request('DriveQueryFileList', {
          storageOwner: owner,
          storageType: getStorageTypeByNetDriveType(driveType),
          query: JSON.stringify(condition.value),
          offset: String(held.length),
          length: String(pageSize),
          ...(driveType === NetDriveType.FileTransferStation && { cursor }),
        });
    if (ticket.isExpired()) return ok();
    if (page.isErr()) {
      this.setValue({ ...this.value, isLoading: false, error: page.value });
      return err(page.value);
    }
    const { dataList = [], total, displayQueryTime, nextCursor } = page.value;
    const entries = [...held, ...dataList.map(convertResponseNetDriveFile)];
    // An empty page ends the list whatever its total says, or paging would never stop.
    const hasMore = page.value.hasMore ?? (dataList.length > 0 && entries.length < (total ?? 0));
    this.nextCursor = nextCursor;
    this.isOutdated = false;
    this.setValue({ entries, total, hasMore, displayQueryTime, isLoading: false });
    return ok();
  }
}
