export { type FileOperationError, type FileResult, isMissing } from './attempt.ts';
export {
  getAvailableBytes,
  parseAvailableBytes,
  queryAvailableBytesWithSystemCommand,
} from './availableBytes.ts';
export { executeFile } from './executeFile.ts';
export * from './handles.ts';
export * from './paths.ts';
export { replaceFile } from './replaceFile.ts';
export { syncDirectoryOnDisk } from './syncDirectoryOnDisk.ts';
