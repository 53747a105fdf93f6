import type { EitherResult } from 'corvane-err-utils';
import type { DataDirectoryContract } from '#common/bridge/dataDirectory.ts';
import type { MailExportContract } from '#common/bridge/mailExport.ts';
import type {
  LoadedOfflineCacheSettings,
  OfflineCacheSettings,
} from '#common/bridge/offlineCacheSettings.ts';

/** A fragment's methods as a page calls them. */
type Remote<Methods> = {
  [Name in keyof Methods]: Methods[Name] extends (...args: infer Args) => infer Response
    ? (...args: Args) => Promise<Response>
    : never;
};

export type MailExportBridge = Remote<MailExportContract['methods']>;

export interface OfflineCacheClient {
  load(accountId: string): Promise<EitherResult<LoadedOfflineCacheSettings>>;
  replace(accountId: string, settings: OfflineCacheSettings): Promise<EitherResult<undefined>>;
}

/** How the settings reach what a desktop host keeps on the computer. */
export interface LocalDataServices {
  dataDirectory: Remote<DataDirectoryContract['methods']>;
  /** Absent in an edition without mail export. */
  mailExport?: MailExportBridge;
  offlineCache: OfflineCacheClient;
}
