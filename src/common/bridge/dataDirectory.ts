import { GlobalErrCode, type SerializedResult } from 'corvane-err-utils';

/** A place that the application's data can move to. */
export interface DataDirectoryCandidate {
  candidateId: string;
  /** The directory that would hold the data; made by the move. */
  targetPath: string;
  fileCount: number;
  totalBytes: number;
  /** What is free at the new place, before the move. */
  availableBytes: number;
  estimatedDurationSeconds: number;
}

/** Where the application keeps its data. */
export interface DataDirectoryContract {
  methods: {
    getInfo(): SerializedResult<{ rootPath: string }>;
    /** Lets the user choose a directory to move into; absent when they choose none. */
    selectTarget(): SerializedResult<DataDirectoryCandidate | undefined>;
    /** Moves the data: the application ends at once and comes back when the move is done. */
    confirmMigration(
      candidateId: string,
    ): SerializedResult<{ status: 'cancelled' | 'relaunching' }>;
  };
  events: Record<never, never>;
}

/** Why data can't move; pages have a text for each, "desktop.dataDirectory.error." and the code. */
export type DataDirectoryErrCode = Extract<GlobalErrCode, `USERDATA_MIGRATION_${string}`>;

export function isDataDirectoryErrCode(code: string): code is DataDirectoryErrCode {
  return (
    code.startsWith('USERDATA_MIGRATION_') && Object.values<string>(GlobalErrCode).includes(code)
  );
}
