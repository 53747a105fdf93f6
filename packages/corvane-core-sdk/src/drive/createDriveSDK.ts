import type { SdkDeps } from '../base/sdkDeps.ts';
import {
  type NetDriveFileListParams,
  NetDriveFileListReactiveModel,
} from './NetDriveFileListReactiveModel.ts';
import { NetDriveFileUploader } from './upload/NetDriveFileUploader.ts';

export function createDriveSDK(deps: SdkDeps) {
  const driveUploader = new NetDriveFileUploader(deps);
  // Uploads keep running while no dialog shows them, but not after the account is released.
  driveUploader.isDropFromCache = false;
  deps.onDispose(() => {
    driveUploader.deactivate();
    for (const { id } of driveUploader.getFileInfos()) driveUploader.deleteFile(id);
  });
  return {
    driveUploader,
    /** A new model each time. It stops when its last listener leaves. */
    getNetDriveFileListRM: (params: NetDriveFileListParams) =>
      new NetDriveFileListReactiveModel(deps, params),
  };
}

export type DriveSDK = ReturnType<typeof createDriveSDK>;
