import { gatewayGet, webmail } from './endpoint.ts';

/** The net drive, and stored items of any kind. */
export const driveEndpoints = {
  DriveDeleteFiles: webmail('drive/deleteFiles'),
  DriveGetFolderPath: webmail('drive/getFolderPath'),
  DriveGetPackageId: webmail('drive/getPackageId'),
  DriveGetStorageInfo: webmail('drive/getStorageInfo'),
  DriveOperateFiles: webmail('drive/operateFiles'),
  DriveQueryFileInfo: webmail('drive/queryFileInfo'),
  DriveQueryFileList: webmail(
    'mms/queryMimeItems',
    gatewayGet('v2/users/{storageOwner}/netdisk/tempSpace/items'),
  ),
  DriveQueryFolderInfo: webmail('drive/queryFolderInfo'),
  DriveRenameFile: webmail('drive/renameFile'),
  DriveSaveFolderInfo: webmail('drive/saveFolderInfo'),
  DriveShareFile: webmail('drive/shareFile'),
  MMSSaveMimeItem: webmail('mms/saveMimeItem'),
};
