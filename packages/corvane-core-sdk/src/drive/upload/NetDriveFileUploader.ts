import type { BasicError } from 'corvane-err-utils';
import { AsyncTaskStatus } from 'corvane-interface';
import { ReactiveModel, startTimer, UploadScheduler, type UploadTask } from 'corvane-utils';
import { noteItems } from '../../base/noteItems.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { type DriveSaveLocation, RootDirectoryIdInRequestParams } from '../driveTypes.ts';
import { listNamesakes } from '../listNamesakes.ts';
import {
  type StoredFile,
  type UploadAttempts,
  uploadFileToDiskStorage,
} from './uploadFileToDiskStorage.ts';

export interface DriveUploadTaskInfo {
  id: string;
  filename: string;
  size: number;
  loaded: number;
  total: number;
  status: AsyncTaskStatus;
  /** Bytes per millisecond. */
  speedBpms: number;
  /** Present while the upload waits for the connection. */
  isConnectionLost?: true;
  error?: BasicError;
}

type Folder = DriveSaveLocation & { folderId: string };
type FileInfo = { filename: string; size: number };
type UploadedFile = FileInfo & DriveSaveLocation & { fileId: string };

const announcementIntervalMs = 500;

/** The queue of an account's uploads to its drives. */
export class NetDriveFileUploader extends ReactiveModel<{ uploadTaskList: DriveUploadTaskInfo[] }> {
  readonly #deps: SdkDeps;
  readonly #scheduler = new UploadScheduler<FileInfo, UploadedFile>();
  readonly #tasks = new Map<string, UploadTask<FileInfo, UploadedFile>>();
  readonly #unsubscribe: () => void;
  #unannounced: StoredFile[] = [];
  /** Files that are added together share one look at their folder. */
  #latestBatch:
    | { folder: Folder; names: string[]; noted: ReturnType<typeof noteItems> }
    | undefined;
  #cancelAnnouncement: (() => void) | undefined;

  constructor(deps: SdkDeps) {
    super({ initValue: { uploadTaskList: [] } });
    this.#deps = deps;
    this.#unsubscribe = this.#scheduler.onUpdate(() =>
      this.setValue({ uploadTaskList: this.getFileInfos() }),
    );
  }

  appendFile(file: File, location: DriveSaveLocation): void {
    const info = { filename: file.name, size: file.size };
    const folder = { ...location, folderId: location.folderId ?? RootDirectoryIdInRequestParams };
    const attempts: UploadAttempts = { noted: this.#noteFolder(folder, file.name) };
    const task: UploadTask<FileInfo, UploadedFile> = {
      info,
      uploadFunc: ({ onProgress, onConnectionLost, onFinish }) =>
        uploadFileToDiskStorage(this.#deps, file, location, {
          onProgress,
          onConnectionLost,
          attempts,
          onStored: (stored) => {
            this.#unannounced.push(stored);
            if (!this.#cancelAnnouncement) this.#announceStored();
          },
          onFinish: (result) =>
            onFinish(result.applyOnOk((fileId) => ({ ...info, ...location, fileId }))),
        }),
    };
    const id = crypto.randomUUID();
    this.#tasks.set(id, task);
    this.#scheduler.setTasks([[id, task]]);
  }

  /** Queues a failed upload again, in its place in the list. */
  retryFile(id: string): void {
    const task = this.#tasks.get(id);
    const hasFailed = this.getFileInfos().some(
      (each) => each.id === id && each.status === AsyncTaskStatus.Failed,
    );
    if (task && hasFailed) this.#scheduler.setTasks([[id, task]]);
  }

  /** Removes a task in any state, cancelling its upload. */
  deleteFile(id: string): void {
    this.#tasks.delete(id);
    this.#scheduler.deleteTask(id);
  }

  getFileInfos(): DriveUploadTaskInfo[] {
    return this.#scheduler
      .getTasksInfo()
      .map(({ taskId, info, payload: _, ...progress }) => ({ id: taskId, ...info, ...progress }));
  }

  override deactivate(): void {
    this.#unsubscribe();
    this.#cancelAnnouncement?.();
  }

  #noteFolder(folder: Folder, name: string): ReturnType<typeof noteItems> {
    const latest = this.#latestBatch;
    if (latest && JSON.stringify(latest.folder) === JSON.stringify(folder)) {
      latest.names.push(name);
      return latest.noted;
    }
    const names = [name];
    const noted = Promise.resolve().then(() => {
      this.#latestBatch = undefined;
      return noteItems(() => listNamesakes(this.#deps, folder, names));
    });
    this.#latestBatch = { folder, names, noted };
    return noted;
  }

  /** Each announcement reloads all lists that show the files, so those of small files are gathered. */
  #announceStored(): void {
    this.#cancelAnnouncement = undefined;
    const files = this.#unannounced;
    if (files.length === 0) return;
    this.#unannounced = [];
    this.#deps.globalEventBus.emit('DriveFilesAdd', { files });
    this.#cancelAnnouncement = startTimer(() => this.#announceStored(), announcementIntervalMs);
  }
}
