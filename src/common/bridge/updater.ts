export type UpdateState =
  'Uninitialized' | 'Idle' | 'CheckingForUpdate' | 'UpdateAvailable' | 'Downloading' | 'Downloaded';

/** What the feed says about a version. */
export interface UpdateInfo {
  version: string;
}

export interface UpdateProgress {
  bytesPerSecond: number;
  percent: number;
  transferred: number;
  total: number;
}

/** The updater's events with their arguments. */
export interface UpdateEvents {
  CheckingForUpdate: [];
  UpdateAvailable: [info: UpdateInfo];
  UpdateNotAvaiable: [info: UpdateInfo];
  StartDownload: [info: UpdateInfo];
  DownloadProgress: [progress: UpdateProgress];
  UpdateDownloaded: [info: UpdateInfo];
  UpdateError: [error: { code: string; reason: string }];
}

export const UpdateEvent = {
  CheckingForUpdate: 'CheckingForUpdate',
  UpdateAvailable: 'UpdateAvailable',
  UpdateNotAvaiable: 'UpdateNotAvaiable',
  StartDownload: 'StartDownload',
  DownloadProgress: 'DownloadProgress',
  UpdateDownloaded: 'UpdateDownloaded',
  UpdateError: 'UpdateError',
} as const satisfies { [Name in keyof UpdateEvents]: Name };
export type UpdateEvent = keyof UpdateEvents;

export interface UpdaterSnapshot {
  state: UpdateState;
  currentVersion: string;
  /** Empty until the feed has offered one. */
  latestVersion: string;
  /** What is under way, or how the last check ended, for a page that missed the events. */
  activity?:
    | { type: 'checking' | 'upToDate' }
    | { type: 'downloading'; progress?: UpdateProgress }
    | { type: 'failed'; code: string };
}

/** Registered only when the home page is told `updaterEnabled`. */
export interface UpdaterContract {
  methods: {
    getCurrentState(): UpdaterSnapshot;
    /** Starts the download; events report how it goes. */
    downloadUpdate(): void;
    quitAndInstallAsync(): void;
    /** No update is looked for or downloaded automatically for the rest of this run. */
    remindMeLaterAsync(): void;
    cancel(): void;
    openUpdateWindow(): void;
  };
  events: { [Name in UpdateEvent]: UpdateEvents[Name] };
}
