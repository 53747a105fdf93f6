import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type {
  CreateUploadFileToTemporaryStorageFn,
  TemporaryUploadDeps,
  UploadCallbacks,
} from '../attachment/temporaryUpload.ts';

/** An upload has no overall timeout, but one that makes no progress for this long has failed. */
const stallTimeoutMs = 120_000;

/** The page posts the file itself, so that it streams from disk and never crosses the bridge. */
export const createUploadFileToTemporaryStorageFn: CreateUploadFileToTemporaryStorageFn =
  (deps) =>
  (file, { onProgress, onFinish }) => {
    const controller = new AbortController();
    const { signal } = controller;
    void upload(deps, file, { onProgress, signal }).then((result) => {
      if (!signal.aborted) onFinish(result);
    });
    return { cancel: () => controller.abort() };
  };

async function upload(
  { apiOrigin, accessTokenManager, globalConfigSDK }: TemporaryUploadDeps,
  file: Blob,
  { onProgress, signal }: Pick<UploadCallbacks<string>, 'onProgress'> & { signal: AbortSignal },
): Promise<EitherResult<string>> {
  const settings = await globalConfigSDK.getLatestUserSetting();
  if (settings.isErr()) return settings;
  const token = await accessTokenManager.getAccessToken();
  if (token.isErr()) return token;
  if (signal.aborted) return requestFailed();

  const { email = '', attachToken = '' } = settings.value;
  const query = new URLSearchParams({ e: email, s: attachToken });
  const { promise, resolve } = Promise.withResolvers<void>();
  const request = new XMLHttpRequest();
  const abort = () => request.abort();
  let stallTimer = setTimeout(abort, stallTimeoutMs);
  request.upload.onprogress = ({ loaded }) => {
    clearTimeout(stallTimer);
    stallTimer = setTimeout(abort, stallTimeoutMs);
    onProgress?.({ loaded, total: file.size });
  };
  request.onloadend = () => resolve();
  signal.addEventListener('abort', abort);
  request.open('POST', `${apiOrigin}/attachment/uploadex?${query}`);
  request.setRequestHeader('authorization', `Bearer ${token.value}`);
  request.setRequestHeader('content-type', 'application/octet-stream');
  request.send(file);
  await promise;
  clearTimeout(stallTimer);
  return readResponse(request);
}

function readResponse({ status, responseText }: XMLHttpRequest): EitherResult<string> {
  if (status === 0) return requestFailed();
  const response = new URLSearchParams(responseText);
  const location = response.get('l');
  if (status === 200 && location) return ok(location);
  return err({
    code: status === 200 ? GlobalErrCode.ATTACHMENT_UPLOAD_TEMP_FILE_REFUSED : `http:${status}`,
    reason: `The service refused the temporary upload: ${response.get('msg') ?? 'no reason given'}`,
    httpStatus: status,
  });
}

function requestFailed() {
  return err({
    code: GlobalErrCode.ATTACHMENT_UPLOAD_TEMP_FILE_FAILED_REQUEST_UNKNOWN_ERROR,
    reason: 'The temporary upload request failed.',
  });
}
