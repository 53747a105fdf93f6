import { type BasicError, mayHaveArrived } from 'corvane-err-utils';
import { AsyncTaskStatus } from 'corvane-interface';
import type { DriveFileItem } from 'corvane-request-routes';
import { ReactiveModel, startTimer, UploadScheduler, type UploadTask } from 'corvane-utils';
import { resendIfLost } from '../../base/resendIfLost.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { isNamedAfter, listFolder } from '../addedItems.ts';
import { type DriveSaveLocation, RootDirectoryIdInRequestParams } from '../driveTypes.ts';
import { type StoredFile, uploadFileToDiskStorage } from './uploadFileToDiskStorage.ts';

export interface DriveUploadTaskInfo {
  id: string;
  filename: string;
  size: number;
  loaded: number;
  total: number;
  status: AsyncTaskStatus;
  /** Bytes per millisecond. */
  speedBpms: number;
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
  readonly #storedIds = new Set<string>();
  /** Shared by the files that are added together. */
  #folderBefore: { folderId: string; items: ReturnType<typeof listFolder> } | undefined;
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
    const before = this.#listBefore(folder);
    let mayBeStored = false;
    const task: UploadTask<FileInfo, UploadedFile> = {
      info,
      uploadFunc: ({ onProgress, onFinish }) =>
        uploadFileToDiskStorage(this.#deps, file, location, {
          onProgress,
          mayBeStored,
          findStored: () => this.#findStored(file, folder, before),
          onStored: (stored) => {
            this.#storedIds.add(stored.fileId);
            this.#unannounced.push(stored);
            if (!this.#cancelAnnouncement) this.#announceStored();
          },
          onFinish(result) {
            mayBeStored = result.isErr() && mayHaveArrived(result.value);
            onFinish(result.applyOnOk((fileId) => ({ ...info, ...location, fileId })));
          },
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

  #listBefore(folder: Folder): ReturnType<typeof listFolder> {
    const known = this.#folderBefore;
    if (known?.folderId === folder.folderId) return known.items;
    const items = listFolder(this.#deps, folder);
    this.#folderBefore = { folderId: folder.folderId, items };
    queueMicrotask(() => {
      this.#folderBefore = undefined;
    });
    return items;
  }

  /** The response that named a file's id may have got lost. */
  async #findStored(
    { name, size }: File,
    folder: Folder,
    listing: ReturnType<typeof listFolder>,
  ): Promise<string | undefined> {
    const before = await listing;
    if (before.isErr() || !before.value) return undefined;
    const now = await resendIfLost(() => listFolder(this.#deps, folder));
    if (now.isErr()) return undefined;
    const others = new Set([...before.value.map(({ id }) => id), ...this.#storedIds]);
    const isNew = (item: DriveFileItem) => !others.has(item.id) && item.size === size;
    const id = now.value?.find((item) => isNew(item) && isNamedAfter(item, name))?.id;
    // Another upload of the same name and size may be looking, too.
    if (id !== undefined) this.#storedIds.add(id);
    return id;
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
