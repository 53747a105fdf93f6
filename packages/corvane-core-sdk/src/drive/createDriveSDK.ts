import type { SdkDeps } from '../base/sdkDeps.ts';
import { NetDriveFileUploader } from './upload/NetDriveFileUploader.ts';

export function createDriveSDK(deps: SdkDeps) {
  const driveUploader = new NetDriveFileUploader(deps);
  // Uploads keep running while no dialog shows them, but not after the account is released.
  driveUploader.isDropFromCache = false;
  deps.onDispose(() => {
    driveUploader.deactivate();
    for (const { id } of driveUploader.getFileInfos()) driveUploader.deleteFile(id);
  });
  return { driveUploader };
}

export type DriveSDK = ReturnType<typeof createDriveSDK>;
