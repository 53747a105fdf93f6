/*
 * Builds the tasks that upload an attachment, to the temporary storage or to the file transfer
 * station, and can put an access check in front of them. A task pairs a description of the file
 * with an `uploadFunc`, which starts one run, returns a handle to cancel it and reports the
 * outcome through `onFinish`. What a later run needs from an earlier one lives in the closure of
 * the task, so a retry has to call the same task again instead of building a new one. Preparation
 * that takes time goes through `startAfter`, which hands out the cancel handle at once.
 */
import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { EncryptAttachmentBeforeUpload, SendUpload } from 'corvane-request-routes';
import { getReactiveValueUntil, type UploadTask } from 'corvane-utils';
import { isServiceReachable } from '../../../attachment/isServiceReachable.ts';
import type { UploadHandle } from '../../../attachment/temporaryUpload.ts';
import { noteItems } from '../../../base/noteItems.ts';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import {
  RootDirectoryIdInRequestParams as folderId,
  getStorageTypeByNetDriveType,
  NetDriveType,
  netDiskOf,
} from '../../../drive/driveTypes.ts';
import { listNamesakes } from '../../../drive/listNamesakes.ts';
import {
  type UploadAttempts,
  uploadFileToDiskStorage,
} from '../../../drive/upload/uploadFileToDiskStorage.ts';
import { type AttachmentPayload, MailAttachmentType } from './mailAttachment.ts';

/**
 * Known before the upload starts. Both kinds of task copy it into the payload on success.
 */
export interface AttachmentTaskInfo {
  filename: string;
  size: number;
  type: MailAttachmentType;
}

type AttachmentTask = UploadTask<AttachmentTaskInfo, AttachmentPayload>;

/** Uploads a normal attachment to the temporary storage, encrypted if required. */
export function createNormalUploadTask(
  deps: SdkDeps,
  clientId: string,
  file: File,
  encrypt: EncryptAttachmentBeforeUpload | undefined,
): AttachmentTask {
  const type = MailAttachmentType.TemporaryNormalAttachment;
  const info = { filename: file.name, size: file.size, type };
  const upload = deps.createUploadFileToTemporaryStorageFn(deps);
  const canReachService = async () =>
    isServiceReachable(deps, netDiskOf(await deps.getUserSettingField('email')));
  // The outcome of the latest `encrypt` call. `onFinish` reads it to pair the uploaded file with
  // its key, or to report why there was none.
  let encryption: Awaited<ReturnType<EncryptAttachmentBeforeUpload>> | undefined;
  /** Encryption may first need a key from the service, so it waits for the connection like the upload. */
  const sendEncrypted: SendUpload = async (...request) => {
    // Asked anew for each send, so a failure from a time without connection doesn't stick.
    encryption = await encrypt?.();
    if (encryption?.isOk()) return encryption.value.send(...request);
    // Nothing was sent, so the status is made up to steer the upload: 0 reads as a lost connection
    // and leads to another try, 500 ends the run. `onFinish` then replaces it with the error from
    // `encrypt`.
    return { status: (await canReachService()) ? 500 : 0, text: '' };
  };
  return {
    info,
    uploadFunc: ({ onProgress, onConnectionLost, onFinish }) =>
      upload(file, {
        send: encrypt && sendEncrypted,
        onProgress,
        onConnectionLost,
        isServiceReachable: canReachService,
        onFinish(result) {
          // Without encryption, or if the run ended before its first send, there is no key and
          // `result` alone decides.
          const key = encryption ?? ok({ encryptKey: undefined });
          // Has to come before `result` is used, which holds only the made-up status in this case.
          if (key.isErr()) return onFinish(key);
          const { encryptKey } = key.value;
          onFinish(result.applyOnOk((tempUrl) => ({ ...info, clientId, tempUrl, encryptKey })));
        },
      }),
  };
}

/** Uploads a big attachment to the user's file transfer station. */
export function createBigUploadTask(deps: SdkDeps, clientId: string, file: File): AttachmentTask {
  const type = MailAttachmentType.NetDriveAttachment;
  const info = { filename: file.name, size: file.size, type };
  const driveType = NetDriveType.FileTransferStation;
  const stored = { ...info, clientId, storageType: getStorageTypeByNetDriveType(driveType) };
  const getOwner = async () => ok(await deps.getUserSettingField('email'));
  // Shared by all runs of this task. It lets a retry find a file that an earlier run stored
  // without getting the response.
  let attempts: UploadAttempts | undefined;
  return {
    info,
    uploadFunc: ({ onProgress, onConnectionLost, onFinish }) =>
      startAfter(getOwner(), onFinish, (owner) => {
        const folder = { owner, driveType, folderId };
        // Set in the first run only. A list of namesakes taken at a retry could already include
        // the file which the earlier run stored, and would no longer tell it from older ones.
        attempts ??= { noted: noteItems(() => listNamesakes(deps, folder, [file.name])) };
        return uploadFileToDiskStorage(deps, file, folder, {
          onProgress,
          onConnectionLost,
          attempts,
          onStored: (added) => deps.globalEventBus.emit('DriveFilesAdd', { files: [added] }),
          onFinish: (result) =>
            onFinish(result.applyOnOk((attachmentId) => ({ ...stored, owner, attachmentId }))),
        });
      }),
  };
}

/** Lets an upload wait until it is known whether the organisation allows it. */
export function withAccessCheck(
  { globalConfigSDK }: SdkDeps,
  { info, uploadFunc }: AttachmentTask,
): AttachmentTask {
  // Stays pending while the policy is loading. It ends with success for `allowed`, with the
  // service's own error for a 404, and with a denial for any other value.
  async function checkAccess(onConnectionLost: () => void): Promise<EitherResult<undefined>> {
    const model = globalConfigSDK.getAccessPolicyRM();
    const isLoading = () => model.value.localAttachmentUpload === 'loading';
    // By itself, it may load again only in some minutes, and the user may have pressed "Retry".
    if (isLoading() && model.originValue.error) void model.reload();
    // An object, because TypeScript doesn't follow assignments made inside a callback: it would
    // take a plain variable for still `undefined` after the wait.
    const seen: { refusal?: BasicError } = {};
    await getReactiveValueUntil(model, () => {
      // An error counts only while no policy is known. If a later reload fails, the value that was
      // loaded before still decides.
      const error = isLoading() ? model.originValue.error : undefined;
      // Waiting doesn't help where the service knows no such policy.
      if (error?.httpStatus === 404) seen.refusal = error;
      else if (error) onConnectionLost();
      // Other errors don't end the wait. The user sees a lost connection until a load succeeds.
      return !isLoading() || seen.refusal !== undefined;
    });
    if (seen.refusal) return err(seen.refusal);
    if (model.value.localAttachmentUpload === 'allowed') return ok();
    const code = GlobalErrCode.ATTACHMENT_UPLOAD_ACCESS_DENIED;
    return err({ code, reason: 'The access policy forbids uploads.' });
  }
  return {
    info,
    // The check belongs to each run, so a retry meets the policy as it is then.
    uploadFunc: (callbacks) =>
      startAfter(checkAccess(callbacks.onConnectionLost), callbacks.onFinish, () =>
        uploadFunc(callbacks),
      ),
  };
}

/** Starts an upload once its preparation has succeeded, unless it was cancelled meanwhile. */
function startAfter<Prepared>(
  preparation: Promise<EitherResult<Prepared>>,
  onFailure: (failure: EitherResult<never, BasicError>) => void,
  start: (prepared: Prepared) => UploadHandle,
): UploadHandle {
  // Covers a cancel that comes before `start` has returned a handle.
  let isCancelled = false;
  let handle: UploadHandle | undefined;
  void preparation.then((prepared) => {
    // A run cancelled during its preparation ends silently: neither `start` nor `onFailure` is
    // called.
    if (isCancelled) return;
    if (prepared.isOk()) handle = start(prepared.value);
    else onFailure(err(prepared.value));
  });
  return {
    cancel() {
      isCancelled = true;
      // Once the upload has started, the flag has no effect any more and the cancel must reach the
      // upload itself.
      handle?.cancel();
    },
  };
}
