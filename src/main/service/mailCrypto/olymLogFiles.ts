import { join } from 'node:path';

/** Where the security middleware writes its log; the log archive takes it along. */
export const getOlymSdkLogFilePath = (logsDirectory: string) =>
  join(logsDirectory, 'olymengine.log');

/** Where earlier versions wrote it. */
export const getOldOlymSdkLogFilePath = (logsDirectory: string) =>
  join(logsDirectory, 'olymsdk.log');
