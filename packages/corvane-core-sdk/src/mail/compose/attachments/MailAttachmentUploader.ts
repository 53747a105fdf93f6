import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { AsyncTaskStatus } from 'corvane-interface';
import type { AttachmentEntry, EncryptAttachmentBeforeUpload } from 'corvane-request-routes';
import { UploadScheduler } from 'corvane-utils';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import type { LocalFileSnapshot } from '../drafts/backupStorage.ts';
import type { MissingFile } from '../drafts/draftHeaders.ts';
import { type OriginalFile, takeFileSnapshot, unavailableFileError } from './fileSnapshots.ts';
import {
  type AttachmentPayload,
  type ExternalAttachment,
  type InternalAttachment,
  isBigAttachment,
  isInternalAttachmentType,
  MailAttachmentType,
} from './mailAttachment.ts';
import { toForwardedAttachment } from './storedAttachments.ts';
import {
  admitFile,
  type MailAttachmentUploaderConfig,
  resolveMailAttachmentUploaderPolicy,
} from './uploaderPolicy.ts';
import {
  type AttachmentTaskInfo,
  createBigUploadTask,
  createNormalUploadTask,
  withAccessCheck,
} from './uploadTasks.ts';

export interface UploaderAttachment {
  id: string;
  filename: string;
  size: number;
  /** Present for files that the user attached from disk. */
  isLocalAttachment?: true;
  isBigAttachment: boolean;
  loaded: number;
  total: number;
  status: AsyncTaskStatus;
  /** Bytes per millisecond. */
  speedBpms: number;
  /** Present while the upload waits for the connection. */
  isConnectionLost?: true;
  error?: BasicError & { sizeLimit?: number; countLimit?: number };
  /** Present for a failed upload whose file is still at hand, and that the policy didn't refuse. */
  canRetry?: true;
  payload?: AttachmentPayload;
}

export interface AppendAttachmentOptions {
  taskId?: string;
  forceAsBigAttachment?: boolean;
  encryptAttachmentBeforeUpload?: EncryptAttachmentBeforeUpload;
}

type BigUploadTask = ReturnType<typeof createBigUploadTask>;

const { InQueue, InProgress, Successful, Failed } = AsyncTaskStatus;

/** The attachment list of one compose: it checks and uploads files, and tracks the limits. */
export class MailAttachmentUploader {
  readonly #deps: SdkDeps;
  readonly #readConfig: () => MailAttachmentUploaderConfig;
  readonly #scheduler = new UploadScheduler<AttachmentTaskInfo, AttachmentPayload>();
  readonly #originalFiles = new Map<string, OriginalFile>();
  /** How each admitted file was attached. */
  readonly #admittedOptions = new Map<string, AppendAttachmentOptions>();
  readonly #bigUploads = new WeakMap<File, { id: string; task: BigUploadTask }>();
  /** Files whose bytes are gone, such as those of a reopened backup. */
  readonly #unavailableFiles = new Map<string, LocalFileSnapshot>();

  /** A configuration function is called for every file, so that the limits can change. */
  constructor(
    deps: SdkDeps,
    config: MailAttachmentUploaderConfig | (() => MailAttachmentUploaderConfig) = {},
  ) {
    this.#deps = deps;
    this.#readConfig = typeof config === 'function' ? config : () => config;
  }

  getAttachments(): UploaderAttachment[] {
    return this.#scheduler.getTasksInfo().map(({ taskId: id, info, ...progress }) => ({
      id,
      filename: info.filename,
      size: info.size,
      isBigAttachment: isBigAttachment(info.type),
      ...(this.#isLocal(id) && { isLocalAttachment: true }),
      ...(progress.status === Failed && this.#admittedOptions.has(id) && { canRetry: true }),
      ...progress,
    }));
  }

  /** The attachments that can be saved or sent. */
  getAttachmentsPayload(): AttachmentPayload[] {
    return this.#scheduler.getTasksInfo().flatMap(({ payload }) => payload ?? []);
  }

  /** Calls the listener after every change of the list. Returns an unsubscribe function. */
  subscribe(listener: () => void): () => void {
    return this.#scheduler.onUpdate(listener);
  }

  /**
   * Lists the file at once: queued for upload, or as failed when the policy refuses it. It takes the place
   * of a missing one of its name.
   */
  appendAttachment(file: File, options: AppendAttachmentOptions = {}): void {
    const missing = [...this.#unavailableFiles.values()].find(
      ({ filename }) => filename === file.name,
    );
    const { taskId: id = missing?.id ?? crypto.randomUUID(), forceAsBigAttachment } = options;
    this.#unavailableFiles.delete(id);
    const encrypt = options.encryptAttachmentBeforeUpload;
    this.#originalFiles.set(id, { file, forceAsBigAttachment });
    const policy = resolveMailAttachmentUploaderPolicy(this.#readConfig());
    // Drive files are stored unencrypted, and anybody who has their link can open them.
    if (encrypt) policy.disableBigAttachment = true;
    // A file that is uploaded again takes its own place.
    const others = this.#getLimitedAttachments().filter(({ taskId }) => taskId !== id);
    const admission = admitFile(file, policy, {
      count: others.length,
      size: sumSizes(others),
      forceAsBigAttachment,
    });
    if (admission.isErr()) {
      this.#admittedOptions.delete(id);
      this.#setFailed(id, { filename: file.name, size: file.size }, admission.value);
      return;
    }
    this.#admittedOptions.set(id, options);
    const task =
      admission.value === 'big'
        ? this.#getBigUploadTask(id, file)
        : createNormalUploadTask(this.#deps, id, file, encrypt);
    this.#scheduler.setTasks([[id, withAccessCheck(this.#deps, task)]]);
  }

  /** A retry gets the same task, which knows what the attempts before it may have stored. */
  #getBigUploadTask(id: string, file: File): BigUploadTask {
    const earlier = this.#bigUploads.get(file);
    if (earlier?.id === id) return earlier.task;
    const task = createBigUploadTask(this.#deps, id, file);
    this.#bigUploads.set(file, { id, task });
    return task;
  }

  /** Uploads the local files again, encrypted or not. */
  changeEncryption(encrypt: EncryptAttachmentBeforeUpload | undefined): void {
    for (const { id } of this.getAttachments()) {
      this.#uploadAgain(id, { encryptAttachmentBeforeUpload: encrypt });
    }
  }

  /** Uploads the local files again that only the draft has, for one that may be gone. */
  replaceDraftFiles(): void {
    for (const { id, payload } of this.getAttachments()) {
      if (payload?.type === MailAttachmentType.ForwardedNormalAttachment) this.#uploadAgain(id);
    }
  }

  /** Uploads a failed file again, in its place in the list and under the current limits. */
  retryAttachment(id: string): void {
    const canRetry = this.getAttachments().some((entry) => entry.id === id && entry.canRetry);
    if (canRetry) this.#uploadAgain(id);
  }

  /** Does nothing for an attachment that isn't a local file. */
  #uploadAgain(id: string, changes?: AppendAttachmentOptions): void {
    const file = this.#originalFiles.get(id)?.file;
    const options = { ...this.#admittedOptions.get(id), ...changes, taskId: id };
    if (file) this.appendAttachment(file, options);
  }

  appendForwardAttachments(attachments: readonly InternalAttachment[]): void {
    this.replaceAttachments(attachments.map((attachment) => [crypto.randomUUID(), attachment]));
  }

  appendExternalAttachment(attachments: readonly Omit<ExternalAttachment, 'type' | 'id'>[]): void {
    const type = MailAttachmentType.ExternalAttachment;
    const payloads = attachments.map((each) => ({ ...each, type, id: crypto.randomUUID() }));
    this.#setFinished(payloads.map((payload) => [payload.id, payload]));
  }

  appendUnavailableFile(snapshot: LocalFileSnapshot): void {
    const { id, filename, size = 0, error = unavailableFileError } = snapshot;
    this.#unavailableFiles.set(id, snapshot);
    this.#setFailed(id, { filename, size }, error);
  }

  /** Tells the user about a file that the mail lacks. */
  appendMissingFile({ filename, size }: MissingFile): void {
    const id = crypto.randomUUID();
    this.appendUnavailableFile({ id, filename, size, contentType: '', lastModified: 0 });
  }

  /** An existing id keeps its place in the list. */
  replaceAttachments(entries: readonly (readonly [string, InternalAttachment])[]): void {
    this.#setFinished(entries.map(([id, attachment]) => [id, { ...attachment, clientId: id }]));
  }

  /**
   * Points the entries at their copies in a draft that was just saved with `savedPayloads`. A file
   * that was uploaded again meanwhile, encrypted or not, is another one than the draft has.
   */
  updateAttachments(
    draftAttachments: readonly AttachmentEntry[],
    savedPayloads: readonly AttachmentPayload[],
  ): void {
    const entries = this.getAttachments().filter(
      ({ payload }) => payload && savedPayloads.includes(payload),
    );
    const replacements = draftAttachments.flatMap((saved) => {
      const entry =
        entries.find(({ id }) => id === saved.clientId) ??
        // Attachment ids are unique only within one mail, so the name must match as well.
        entries.find(
          ({ payload }) =>
            payload?.type === MailAttachmentType.ForwardedNormalAttachment &&
            payload.attachmentId === saved.attachmentId &&
            payload.filename === saved.fileName,
        );
      if (!entry?.payload) return [];
      return [[entry.id, toDraftAttachment(saved, entry.payload)] as const];
    });
    this.replaceAttachments(replacements);
  }

  /** Takes files whose bytes are gone from a draft that was just saved with `savedPayloads`. */
  recoverFiles(
    draftAttachments: readonly AttachmentEntry[],
    savedPayloads: readonly AttachmentPayload[] = [],
  ): void {
    for (const saved of draftAttachments) {
      const { clientId = '' } = saved;
      if (!this.#unavailableFiles.delete(clientId)) continue;
      const payload = savedPayloads.find(
        (each) => 'clientId' in each && each.clientId === clientId,
      );
      this.replaceAttachments([[clientId, toDraftAttachment(saved, payload)]]);
    }
  }

  /** Cancels the attachment's upload, if it still runs. */
  removeAttachment(id: string): void {
    this.#originalFiles.delete(id);
    this.#admittedOptions.delete(id);
    this.#unavailableFiles.delete(id);
    this.#scheduler.deleteTask(id);
  }

  cancelPendingUploads(): void {
    // Last first, so that cancelling one doesn't start the next.
    for (const { id, status } of this.getAttachments().toReversed()) {
      if (isPending(status)) this.removeAttachment(id);
    }
  }

  getLimitedAttachmentsCount(options?: { onlyUploadSuccess?: boolean }): number {
    return this.#getLimitedAttachments(options).length;
  }

  getLimitedAttachmentsSize(options?: { onlyUploadSuccess?: boolean }): number {
    return sumSizes(this.#getLimitedAttachments(options));
  }

  /** The local files for a backup, except those that are already in the drive. */
  async getFileSnapshots(): Promise<LocalFileSnapshot[]> {
    const entries = this.getAttachments();
    const snapshots = [...this.#originalFiles].flatMap(([id, original]) => {
      const payload = entries.find((entry) => entry.id === id)?.payload;
      if (payload?.type === MailAttachmentType.NetDriveAttachment) return [];
      const uploadedId = payload && 'attachmentId' in payload ? payload.attachmentId : undefined;
      return takeFileSnapshot(id, original, uploadedId);
    });
    return [...(await Promise.all(snapshots)), ...this.#unavailableFiles.values()];
  }

  /** Tells whether a local file would be missing from the mail, once all uploads have ended. */
  checkFileAttachments(): EitherResult<{ hasFailedFiles: boolean }> {
    const files = this.getAttachments().filter(({ isLocalAttachment }) => isLocalAttachment);
    if (files.some(({ status }) => isPending(status))) {
      return uploadNotFinished('Local attachment admission or upload is unfinished.');
    }
    return ok({ hasFailedFiles: files.some(({ status }) => status === Failed) });
  }

  /** The files that a draft saved now would lack. Those that the policy refused don't count. */
  getMissingFiles(): MissingFile[] {
    return this.getAttachments()
      .filter(
        ({ id, status, canRetry }) =>
          isPending(status) || canRetry || this.#unavailableFiles.has(id),
      )
      .map(({ filename, size }) => ({ filename, size }));
  }

  hasPendingTask(): boolean {
    return this.#scheduler.getTasksInfo().some(({ status }) => isPending(status));
  }

  /** Fails while an upload is queued or running. Failed uploads don't block it. */
  checkAttachmentReady(): EitherResult<undefined> {
    if (!this.hasPendingTask()) return ok();
    return uploadNotFinished(`Found attachment task(s) with status [${InQueue} or ${InProgress}].`);
  }

  #isLocal(id: string): boolean {
    return this.#originalFiles.has(id) || this.#unavailableFiles.has(id);
  }

  #getLimitedAttachments({ onlyUploadSuccess = false } = {}) {
    return this.#scheduler
      .getTasksInfo()
      .filter(({ info }) => isInternalAttachmentType(info.type) && !isBigAttachment(info.type))
      .filter(({ status }) => (onlyUploadSuccess ? status === Successful : status !== Failed));
  }

  #setFinished(entries: readonly (readonly [string, AttachmentPayload])[]): void {
    this.#scheduler.setFinishedTasks(
      entries.map(([id, payload]) => {
        const { filename, size, type } = payload;
        return [id, { info: { filename, size, type }, status: Successful, payload }];
      }),
    );
  }

  #setFailed(id: string, file: { filename: string; size: number }, error: BasicError): void {
    const info = { ...file, type: MailAttachmentType.TemporaryNormalAttachment };
    this.#scheduler.setFinishedTasks([[id, { info, status: Failed, error }]]);
  }
}

function toDraftAttachment(saved: AttachmentEntry, payload: AttachmentPayload | undefined) {
  const encryptKey = payload && 'encryptKey' in payload ? payload.encryptKey : undefined;
  return { ...toForwardedAttachment(saved), encryptKey };
}

function sumSizes(attachments: readonly { info: AttachmentTaskInfo }[]): number {
  return attachments.reduce((sum, { info }) => sum + info.size, 0);
}

function isPending(status: AsyncTaskStatus): boolean {
  return status === InQueue || status === InProgress;
}

function uploadNotFinished(reason: string) {
  return err({ code: GlobalErrCode.MAIL_SEND_MAIL_ATTACHMENT_UPLOAD_NOT_FINISHED, reason });
}
