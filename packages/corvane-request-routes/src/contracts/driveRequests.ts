import type { ShownProfile } from '../records/mailRecords.ts';

type Storage = {
  storageOwner: string;
  storageType: string;
};

/** `opTarget` is the JSON of `{ items }`, an array of ids. */
type ItemOperation<Name> = Storage & { op: Name; opTarget: string };

/** The net drive, and stored items of any kind. */
export interface DriveRequests {
  MMSSaveMimeItem(parameters: {
    storageOwner: string;
    storageType: string;
    /** The item as JSON; its fields depend on the storage type. */
    itemData: string;
    /** Options as JSON, for a response to an invitation. */
    parameters?: string;
  }): { data?: { id: string } };
  DriveQueryFileList(parameters: {
    storageOwner: string;
    storageType: string;
    /** The conditions as JSON text. */
    query: string;
    offset?: string;
    length: string;
    /** For the temporary file space, which is listed from page to page. */
    cursor?: string;
  }): {
    dataList?: DriveFileItem[];
    displayQueryTime?: string;
    nextCursor?: string;
    hasMore?: boolean;
    total?: number;
  };
  DriveGetStorageInfo(parameters: Storage): { data?: { capacity: number; used: number } };
  DriveQueryFolderInfo(parameters: Storage & { itemId: string }): {
    data: {
      subject: string;
      summary?: string;
      subItemSize: number;
      subItemCount: number;
      clientExtraInfo?: { encFullDisplayTime?: string; encCreateDisplayTime?: string };
    };
  };
  DriveQueryFileInfo(parameters: Storage & { itemId: string; full: number }): {
    data?: { shareInfo?: { aclList?: { rcp: ShownProfile }[] } };
  };
  /** `parameters` is the folder's id. */
  DriveGetFolderPath(parameters: Storage & { funcName: 'diskGetAncestors'; parameters: string }): {
    data?: { id: string; subject: string }[];
  };
  /** `parameters` is the JSON of an array with the folder's id. */
  DriveGetPackageId(parameters: Storage & { funcName: 'diskPreparePackage'; parameters: string }): {
    data: string;
  };

  DriveRenameFile(parameters: Storage & { itemData: string }): unknown;
  DriveSaveFolderInfo(parameters: Storage & { itemData: string }): unknown;
  DriveDeleteFiles(parameters: ItemOperation<'delete_permanent'>): unknown;
  /** `opContext` is the JSON of the destination's `storageOwner`, `storageType` and `parentId`. */
  DriveOperateFiles(parameters: ItemOperation<'copy' | 'move'> & { opContext: string }): unknown;
  DriveShareFile(
    parameters: Storage & {
      shareObject: string;
      /** The JSON of an array of email addresses. */
      addresses: string;
      perm: 'read-only';
      isShare: '0' | '1';
    },
  ): { successList?: { email: string }[]; failList?: { email: string }[]; msg?: string };
}

/** A file or folder of the net drive. */
export interface DriveFileItem {
  id: string;
  /** The file's name. */
  subject: string;
  size: number;
  clientExtraInfo: { encFullDisplayTime?: string };
  /** Milliseconds until the file expires. */
  remainTime?: number;
  expiresInSeconds?: number;
  neverExpires?: boolean;
  owner: string;
  parentId: string;
  path: string;
  isDir: boolean;
  creator?: ShownProfile;
}
