import type { BasicError } from 'corvane-err-utils';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import type { SdkDeps } from '../base/sdkDeps.ts';

export interface NetDriveStorageInfoValue {
  /** Absent until the first successful load. */
  storageInfo?: { capacityByte: number; usedByte: number };
  isLoading: boolean;
  error?: BasicError;
}

type Deps = Pick<SdkDeps, 'requestClient' | 'globalEventBus'>;

/** How full a drive is. Reloads whenever files enter or leave any drive. */
export class NetDriveStorageInfoReactiveModel extends ReactiveModel<NetDriveStorageInfoValue> {
  private readonly deps: Deps;
  private readonly drive: { storageOwner: string; storageType: string };
  private readonly versions = new VersionMutex();
  private readonly unsubscribe: () => void;

  constructor(deps: Deps, owner: string, storageType: string) {
    super({ initValue: { isLoading: false } });
    this.deps = deps;
    this.drive = { storageOwner: owner, storageType };
    const load = () => void this.load();
    load();
    this.unsubscribe = deps.globalEventBus.subscribe({
      DriveFilesAdd: load,
      DriveFilesDelete: load,
      DriveFilesCopy: load,
      DriveFilesMove: load,
    });
  }

  deactivate(): void {
    this.unsubscribe();
  }

  private async load(): Promise<void> {
    this.setValue({ ...this.value, isLoading: true });
    const ticket = this.versions.update();
    const response = await this.deps.requestClient.request('DriveGetStorageInfo', this.drive);
    if (ticket.isExpired()) return;
    if (response.isErr()) {
      this.setValue({ ...this.value, isLoading: false, error: response.value });
      return;
    }
    const { capacity = 0, used = 0 } = response.value.data ?? {};
    this.setValue({ isLoading: false, storageInfo: { capacityByte: capacity, usedByte: used } });
  }
}
