import { bindDeps } from '../base/bindDeps.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import * as changes from './driveChanges.ts';
import * as lookups from './driveLookups.ts';
import {
  type NetDriveFileListParams,
  NetDriveFileListReactiveModel,
} from './NetDriveFileListReactiveModel.ts';
import { NetDriveStorageInfoReactiveModel } from './NetDriveStorageInfoReactiveModel.ts';
import { NetDriveFileUploader } from './upload/NetDriveFileUploader.ts';

export function createDriveSDK(deps: SdkDeps) {
  const driveUploader = new NetDriveFileUploader(deps);
  // Uploads keep running while no dialog shows them, but not after the account is released.
  driveUploader.isDropFromCache = false;
  deps.onDispose(() => {
    driveUploader.deactivate();
    for (const { id } of driveUploader.getFileInfos()) driveUploader.deleteFile(id);
    driveUploader.setValue({ uploadTaskList: [] });
  });
  return {
    ...bindDeps(deps, { ...changes, ...lookups }),
    driveUploader,
    // Nothing announces changes made on other devices, so each view gets a new model. It stops
    // when its last listener leaves.
    getNetDriveFileListRM: (params: NetDriveFileListParams) =>
      new NetDriveFileListReactiveModel(deps, params),
    getNetDriveStorageInfoRM: (owner: string, storageType: string) =>
      new NetDriveStorageInfoReactiveModel(deps, owner, storageType),
  };
}

export type DriveSDK = ReturnType<typeof createDriveSDK>;
