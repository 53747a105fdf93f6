import type { EitherResult } from 'corvane-err-utils';
import type { DataDirectoryContract } from '#common/bridge/dataDirectory.ts';
import type {
  LoadedOfflineCacheSettings,
  OfflineCacheSettings,
} from '#common/bridge/offlineCacheSettings.ts';

type DataDirectoryMethods = DataDirectoryContract['methods'];

export interface OfflineCacheClient {
  load(accountId: string): Promise<EitherResult<LoadedOfflineCacheSettings>>;
  replace(accountId: string, settings: OfflineCacheSettings): Promise<EitherResult<undefined>>;
}

/** How the settings reach what a desktop host keeps on the computer. */
export interface LocalDataServices {
  dataDirectory: {
    [Name in keyof DataDirectoryMethods]: (
      ...args: Parameters<DataDirectoryMethods[Name]>
    ) => Promise<ReturnType<DataDirectoryMethods[Name]>>;
  };
  offlineCache: OfflineCacheClient;
}
