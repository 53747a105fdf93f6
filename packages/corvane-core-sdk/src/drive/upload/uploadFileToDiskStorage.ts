import {
  type BasicError,
  type EitherResult,
  err,
  GlobalErrCode,
  isServiceUnreachable,
  ok,
} from 'corvane-err-utils';
import { mayBeDone } from 'corvane-utils';
import type { UploadCallbacks, UploadHandle } from '../../attachment/temporaryUpload.ts';
import { toArrayBuffer } from '../../attachment/toArrayBuffer.ts';
import { sendWithRetries, uploadCancelled } from '../../attachment/uploadRetries.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { type DriveSaveLocation, RootDirectoryIdInRequestParams } from '../driveTypes.ts';
import {
  checkDriveSpace,
  getUploadFileId,
  resolveAttachmentIdOfDiskStorageInMailSystem,
  uploadBlockData,
} from './diskStorageRequests.ts';

type Deps = Pick<SdkDeps, 'requestClient'>;
export type StoredFile = DriveSaveLocation & { fileId: string; folderId: string };

interface DriveUploadCallbacks extends UploadCallbacks<string> {
  /** Called once the drive has the file, even if the upload was cancelled too late to prevent it. */
  onStored: (file: StoredFile) => void;
  /** Resolves to the id of what was stored without a response, if it was. */
  findStored?: () => Promise<string | undefined>;
  /** Whether an earlier attempt may have stored the file. */
  mayBeStored?: boolean;
}

type UploadOptions = Omit<DriveUploadCallbacks, 'onFinish'> & { signal: AbortSignal };

export const webmailDiskUploadBlockSize = 5 * 1024 * 1024;

const transientServerErrors: readonly string[] = [
  GlobalErrCode.ATTACHMENT_UPLOAD_DISK_FILE_FAILED_INNER_ERROR,
  GlobalErrCode.ATTACHMENT_UPLOAD_DISK_FILE_FAILED_QPS_EXCEEDING,
];
const isTransient = (error: BasicError) =>
  transientServerErrors.includes(error.code) || isServiceUnreachable(error);

/** Uploads a file to a drive block by block, and reports the id of the new drive item. */
export function uploadFileToDiskStorage(
  deps: Deps,
  file: File,
  location: DriveSaveLocation,
  { onFinish, ...callbacks }: DriveUploadCallbacks,
): UploadHandle {
  const controller = new AbortController();
  const { signal } = controller;
  void upload(deps, file, location, { ...callbacks, signal }).then((result) => {
    if (!signal.aborted) onFinish(result);
  });
  return { cancel: () => controller.abort() };
}

export function emptyFileError() {
  const code = GlobalErrCode.ATTACHMENT_UPLOAD_ATTACHMENT_SIZE_IS_ZERO;
  return err({ code, reason: 'The attachment size is 0.' });
}

async function upload(
  deps: Deps,
  file: File,
  location: DriveSaveLocation,
  options: UploadOptions,
): Promise<EitherResult<string>> {
  if (file.size === 0) return emptyFileError();
  const folderId = location.folderId ?? RootDirectoryIdInRequestParams;
  async function findStored(): Promise<EitherResult<string> | undefined> {
    const fileId = await options.findStored?.();
    if (fileId === undefined) return undefined;
    options.onStored({ ...location, folderId, fileId });
    return ok(fileId);
  }
  const earlier = options.mayBeStored ? await findStored() : undefined;
  if (earlier) return earlier;
  // One block costs less than the question.
  if (file.size > webmailDiskUploadBlockSize) {
    const space = await checkDriveSpace(deps, file.size, location);
    if (space.isErr()) return space;
  }
  const requestId = () => getUploadFileId(deps, { fileSize: file.size });
  const uploadId = await sendWithRetries(requestId, options);
  if (uploadId.isErr()) return uploadId;
  const fileInfo = await uploadBlocks(deps, file, uploadId.value, options);
  if (fileInfo.isErr()) return fileInfo;
  if (options.signal.aborted) return uploadCancelled();

  const stored = { filename: file.name, diskFileInfo: fileInfo.value };
  const fileId = await resolveAttachmentIdOfDiskStorageInMailSystem(deps, stored, location);
  if (fileId.isErr()) return (mayBeDone(fileId.value) && (await findStored())) || fileId;
  options.onStored({ ...location, folderId, fileId: fileId.value });
  return fileId;
}

/**
 * Keeps two blocks under way, so that one crosses the bridge while the other is on the network.
 * The last block goes alone: its response describes the complete file.
 */
async function uploadBlocks(
  deps: Deps,
  file: File,
  uploadId: string,
  options: UploadOptions,
): Promise<EitherResult<unknown>> {
  const { onProgress, signal } = options;
  const lastIndex = Math.ceil(file.size / webmailDiskUploadBlockSize) - 1;
  let nextIndex = 0;
  let loaded = 0;
  let failure: EitherResult<unknown> | undefined;

  async function sendBlock(index: number): Promise<EitherResult<unknown>> {
    if (signal.aborted) return uploadCancelled();
    const start = index * webmailDiskUploadBlockSize;
    const end = Math.min(start + webmailDiskUploadBlockSize, file.size);
    const data = file.slice(start, end);
    const request = { data, uploadId, filename: file.name, partition: { start, end } };
    async function send() {
      const response = await uploadBlockData(deps, request);
      if (response.isOk()) return response;
      // The block was read while it was sent, which can't tell a lost file from a lost connection.
      const firstByte = await toArrayBuffer(data.slice(0, 1));
      return firstByte.isErr() ? firstByte : response;
    }
    const sent = await sendWithRetries(send, { ...options, canRetry: isTransient });
    if (sent.isErr()) return sent;
    loaded += data.size;
    onProgress?.({ loaded, total: file.size });
    return sent;
  }

  async function runLane(): Promise<void> {
    while (!failure && nextIndex < lastIndex) {
      const sent = await sendBlock(nextIndex++);
      if (sent.isErr()) failure ??= sent;
    }
  }

  await Promise.all([runLane(), runLane()]);
  return failure ?? sendBlock(lastIndex);
}
