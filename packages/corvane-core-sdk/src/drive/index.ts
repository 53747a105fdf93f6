export type { DriveSDK } from './createDriveSDK.ts';
export * from './driveTypes.ts';
export type * from './NetDriveFileListReactiveModel.ts';
export type * from './upload/NetDriveFileUploader.ts';
export {
  uploadFileToDiskStorage,
  webmailDiskUploadBlockSize,
} from './upload/uploadFileToDiskStorage.ts';
