import { QueryReactiveModel } from '../base/QueryReactiveModel.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';

interface Usage {
  /** Absent until the first successful load. */
  storageInfo?: { capacityByte: number; usedByte: number };
}

type Deps = Pick<SdkDeps, 'requestClient' | 'globalEventBus'>;

/** How full a drive is. Reloads whenever files enter or leave any drive. */
export class NetDriveStorageInfoReactiveModel extends QueryReactiveModel<Usage> {
  constructor({ requestClient, globalEventBus }: Deps, storageOwner: string, storageType: string) {
    super({
      empty: {},
      async fetch() {
        const drive = { storageOwner, storageType };
        const response = await requestClient.request('DriveGetStorageInfo', drive);
        return response.applyOnOk(({ data }) => ({
          storageInfo: { capacityByte: data?.capacity ?? 0, usedByte: data?.used ?? 0 },
        }));
      },
      startReactive: (reload) =>
        globalEventBus.subscribe({
          DriveFilesAdd: reload,
          DriveFilesDelete: reload,
          DriveFilesCopy: reload,
          DriveFilesMove: reload,
        }),
    });
  }
}
