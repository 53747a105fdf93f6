import { gatewayGet, read, webmail, write } from './endpoint.ts';

/** The net drive, and stored items of any kind. */
export const driveEndpoints = {
  DriveDeleteFiles: write(webmail('drive/deleteFiles')),
  DriveGetFolderPath: read(webmail('drive/getFolderPath')),
  DriveGetPackageId: read(webmail('drive/getPackageId')),
  DriveGetStorageInfo: read(webmail('drive/getStorageInfo')),
  DriveOperateFiles: write(webmail('drive/operateFiles')),
  DriveQueryFileInfo: read(webmail('drive/queryFileInfo')),
  DriveQueryFileList: read(
    webmail('mms/queryMimeItems', gatewayGet('v2/users/{storageOwner}/netdisk/tempSpace/items')),
  ),
  DriveQueryFolderInfo: read(webmail('drive/queryFolderInfo')),
  DriveRenameFile: write(webmail('drive/renameFile')),
  DriveSaveFolderInfo: write(webmail('drive/saveFolderInfo')),
  DriveShareFile: write(webmail('drive/shareFile')),
  MMSSaveMimeItem: write(webmail('mms/saveMimeItem')),
};
