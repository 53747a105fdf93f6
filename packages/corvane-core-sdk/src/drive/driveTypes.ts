import type { ValueOf } from 'corvane-interface';

export const NetDriveType = {
  NetDisk: 'NetDisk',
  /** Holds big attachments for a limited time. */
  FileTransferStation: 'FileTransferStation',
} as const;
export type NetDriveType = ValueOf<typeof NetDriveType>;

export const RootDirectoryIdInRequestParams = '/#user/';
/** The parent id that lists what others shared with the user. */
export const ShareInParentIdInRequestParams = '/#user/fromshare/';
/** The tag id that lists what the user shared with others. */
export const ShareOutTagIdInRequestParams = '10';

export function getStorageTypeByNetDriveType(driveType: NetDriveType): string {
  return driveType === NetDriveType.FileTransferStation
    ? 'corvane_mt_tempfilespace'
    : 'corvane_mt_netdisk';
}

/** The code by which download and preview URLs name a drive's storage type. */
export function getStorageCode(storageType: string): string {
  return storageType === getStorageTypeByNetDriveType(NetDriveType.FileTransferStation) ? '3' : '1';
}

export interface DriveSaveLocation {
  /** The email address of the drive's owner. */
  owner: string;
  driveType: NetDriveType;
  /** The root folder when absent. */
  folderId?: string;
}
