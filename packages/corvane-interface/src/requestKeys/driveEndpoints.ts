import {
  gatewayGet,
  read,
  readRecord,
  removal,
  repeatableWrite,
  webmail,
  withEffect,
  write,
} from './endpoint.ts';

/** What has left a drive can't be moved out of it again. */
function movesInsideDrive(parameters: Readonly<Record<string, unknown>>): boolean {
  const { storageOwner, storageType } = readRecord(parameters.opContext);
  return (
    parameters.op === 'move' &&
    storageOwner === parameters.storageOwner &&
    storageType === parameters.storageType
  );
}

/** The net drive, and stored items of any kind. */
export const driveEndpoints = {
  DriveDeleteFiles: removal(webmail('drive/deleteFiles'), ['opTarget']),
  DriveGetFolderPath: read(webmail('drive/getFolderPath')),
  DriveGetPackageId: read(webmail('drive/getPackageId')),
  DriveGetStorageInfo: read(webmail('drive/getStorageInfo')),
  DriveOperateFiles: withEffect((parameters) =>
    movesInsideDrive(parameters) ? 'repeatableWrite' : 'write',
  )(webmail('drive/operateFiles'), ['opTarget']),
  DriveQueryFileInfo: read(webmail('drive/queryFileInfo')),
  DriveQueryFileList: read(
    webmail('mms/queryMimeItems', gatewayGet('v2/users/{storageOwner}/netdisk/tempSpace/items')),
  ),
  DriveQueryFolderInfo: read(webmail('drive/queryFolderInfo')),
  DriveRenameFile: repeatableWrite(webmail('drive/renameFile'), ['itemData']),
  DriveSaveFolderInfo: repeatableWrite(webmail('drive/saveFolderInfo'), ['itemData']),
  DriveShareFile: repeatableWrite(webmail('drive/shareFile'), ['shareObject']),
  MMSSaveMimeItem: write(webmail('mms/saveMimeItem')),
};
