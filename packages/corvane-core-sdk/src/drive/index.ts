export type { DriveSDK } from './createDriveSDK.ts';
export type * from './driveChanges.ts';
export type { NetDriveFolderInfo } from './driveLookups.ts';
export {
  type DriveAddress,
  type DriveSaveLocation,
  DriveTypeToMimeTypeMap,
  getStorageCode,
  getStorageTypeByNetDriveType,
  NetDriveType,
  RootDirectoryIdInRequestParams,
  ShareInParentIdInRequestParams,
  ShareOutTagIdInRequestParams,
} from './driveTypes.ts';
export type * from './NetDriveFileListReactiveModel.ts';
export { NetDrivePageSize } from './NetDriveFileListReactiveModel.ts';
export type * from './NetDriveStorageInfoReactiveModel.ts';
export type * from './upload/NetDriveFileUploader.ts';
export {
  uploadFileToDiskStorage,
  webmailDiskUploadBlockSize,
} from './upload/uploadFileToDiskStorage.ts';
