import {
  type BasicError,
  type EitherResult,
  err,
  GlobalErrCode,
  isConnectionLost,
  isOutOfReach,
  isServiceUnreachable,
  isTimeout,
  mayHaveArrived,
  ok,
} from 'corvane-err-utils';
import { mayBeDone } from 'corvane-utils';
import { isServiceReachable } from '../../attachment/isServiceReachable.ts';
import type { UploadCallbacks, UploadHandle } from '../../attachment/temporaryUpload.ts';
import { toArrayBuffer } from '../../attachment/toArrayBuffer.ts';
import { explainLoss, sendWithRetries, uploadCancelled } from '../../attachment/uploadRetries.ts';
import { type IsAdded, neverAdded, noteItems } from '../../base/noteItems.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import {
  type DriveSaveLocation,
  RootDirectoryIdInRequestParams,
  toStorage,
} from '../driveTypes.ts';
import { isNamedAfter, listNamesakes } from '../listNamesakes.ts';
import {
  checkDriveSpace,
  getUploadFileId,
  resolveAttachmentIdOfDiskStorageInMailSystem,
  uploadBlockData,
} from './diskStorageRequests.ts';

type Deps = Pick<SdkDeps, 'requestClient'>;
export type StoredFile = DriveSaveLocation & { fileId: string; folderId: string };

/** What the attempts to upload a file know of each other, so that a lost response leads to no copies. */
export interface UploadAttempts {
  /** The items of the folder before the first attempt: what a lost response hides is a new one. */
  noted: Promise<EitherResult<IsAdded>>;
  mayBeStored?: boolean;
}

interface DriveUploadCallbacks extends UploadCallbacks<string> {
  /** Called once the drive has the file, even if the upload was cancelled too late to prevent it. */
  onStored: (file: StoredFile) => void;
  /** The same for each attempt. */
  attempts: UploadAttempts;
}

type UploadOptions = Omit<DriveUploadCallbacks, 'onFinish'> & {
  signal: AbortSignal;
  isServiceReachable: () => Promise<boolean>;
};

export const webmailDiskUploadBlockSize = 5 * 1024 * 1024;

/** After a timeout, the service may still be at it. These take a minute. */
const looksAfterTimeout = 15;

const transientServerErrors: readonly string[] = [
  GlobalErrCode.ATTACHMENT_UPLOAD_DISK_FILE_FAILED_INNER_ERROR,
  GlobalErrCode.ATTACHMENT_UPLOAD_DISK_FILE_FAILED_QPS_EXCEEDING,
];
const expiredUpload = GlobalErrCode.ATTACHMENT_UPLOAD_DISK_FILE_FAILED_TOKEN_EXPIRED;
const isTransient = (error: BasicError) =>
  transientServerErrors.includes(error.code) || isServiceUnreachable(error);

/** What each account's uploads have stored: two files of the same name and size may be looked for at once. */
const storedIds = new WeakMap<Deps['requestClient'], Set<string>>();

/** Uploads a file to a drive block by block, and reports the id of the new drive item. */
export function uploadFileToDiskStorage(
  deps: Deps,
  file: File,
  location: DriveSaveLocation,
  { onFinish, ...callbacks }: DriveUploadCallbacks,
): UploadHandle {
  const controller = new AbortController();
  const { signal } = controller;
  const canReachService = () => isServiceReachable(deps, toStorage(location));
  const options = { ...callbacks, signal, isServiceReachable: canReachService };
  void upload(deps, file, location, options).then((result) => {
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
  const knownIds = storedIds.get(deps.requestClient) ?? new Set();
  storedIds.set(deps.requestClient, knownIds);
  function keep(fileId: string) {
    knownIds.add(fileId);
    options.onStored({ ...location, folderId, fileId });
  }

  const folder = { ...location, folderId };
  const list = () => listNamesakes(deps, folder, [file.name]);
  const { attempts } = options;

  /** Looks for what was stored without a response. Fails only while that is impossible. */
  async function findStored(): Promise<EitherResult<{ fileId?: string; canTell: boolean }>> {
    const isAdded = await attempts.noted;
    if (isAdded.isErr() || isAdded.value === neverAdded) return ok({ canTell: false });
    const listed = await list();
    if (listed.isErr() && isOutOfReach(listed.value)) return listed;
    if (listed.isErr() || !listed.value) return ok({ canTell: false });
    const stored = listed.value.find(
      (item) =>
        isAdded.value(item) &&
        !knownIds.has(item.id) &&
        item.size === file.size &&
        isNamedAfter(item, file.name),
    );
    if (stored) keep(stored.id);
    return ok({ canTell: true, fileId: stored?.id });
  }

  if (attempts.mayBeStored) {
    const earlier = await sendWithRetries(findStored, options);
    if (earlier.isErr()) return earlier;
    if (earlier.value.fileId !== undefined) return ok(earlier.value.fileId);
  }
  // One block costs less than the question.
  if (file.size > webmailDiskUploadBlockSize) {
    const space = await checkDriveSpace(deps, file.size, location);
    if (space.isErr()) return space;
  }
  async function uploadContent(): Promise<EitherResult<unknown>> {
    const requestId = () => getUploadFileId(deps, { fileSize: file.size });
    const uploadId = await sendWithRetries(requestId, options);
    return uploadId.isErr() ? uploadId : uploadBlocks(deps, file, uploadId.value, options);
  }
  let fileInfo = await uploadContent();
  // The computer may have slept in the middle, for longer than the service keeps an upload.
  if (fileInfo.isErr() && fileInfo.value.code === expiredUpload) fileInfo = await uploadContent();
  if (fileInfo.isErr()) return fileInfo;
  if (options.signal.aborted) return uploadCancelled();

  const uploaded = { filename: file.name, diskFileInfo: fileInfo.value };
  // The upload may have begun without a connection.
  if ((await attempts.noted).isErr()) attempts.noted = Promise.resolve(await noteItems(list));
  let lost: { saved: EitherResult<string>; looksLeft: number } | undefined;
  let isGivenUp = false;
  async function save(): Promise<EitherResult<string>> {
    if (lost) {
      const found = await findStored();
      if (found.isErr()) return found;
      const { fileId, canTell } = found.value;
      if (fileId !== undefined) return ok(fileId);
      // Each further attempt could store another copy.
      isGivenUp = !canTell;
      if (isGivenUp || lost.looksLeft-- > 0) return lost.saved;
    }
    const saved = await resolveAttachmentIdOfDiskStorageInMailSystem(deps, uploaded, location);
    if (saved.isOk()) keep(saved.value);
    else if (mayHaveArrived(saved.value)) {
      attempts.mayBeStored = true;
      lost = { saved, looksLeft: isTimeout(saved.value) ? looksAfterTimeout : 0 };
    }
    return saved;
  }
  const canRetry = (error: BasicError) =>
    !isGivenUp && (isConnectionLost(error) || mayBeDone(error));
  return sendWithRetries(save, { ...options, canRetry });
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
    if (sent.isErr()) return explainLoss(sent, options.isServiceReachable);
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
