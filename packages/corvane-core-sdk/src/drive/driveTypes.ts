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

/** The code by which download and preview URLs name a kind of drive. */
export const DriveTypeToMimeTypeMap = { NetDisk: '1', FileTransferStation: '3' } as const;

export function getStorageCode(storageType: string): string {
  const isStation = storageType === getStorageTypeByNetDriveType(NetDriveType.FileTransferStation);
  return DriveTypeToMimeTypeMap[isStation ? 'FileTransferStation' : 'NetDisk'];
}

export interface DriveAddress {
  /** The email address of the user or group that owns the drive. */
  owner: string;
  driveType: NetDriveType;
}

export interface DriveSaveLocation extends DriveAddress {
  /** The root folder when absent. */
  folderId?: string;
}

/** The parameters by which a request names a drive. */
export function toStorage({ owner, driveType }: DriveAddress) {
  return { storageOwner: owner, storageType: getStorageTypeByNetDriveType(driveType) };
}

export const netDiskOf = (owner: string) => toStorage({ owner, driveType: NetDriveType.NetDisk });
