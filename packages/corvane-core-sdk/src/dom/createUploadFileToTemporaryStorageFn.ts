import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { SendUpload } from 'corvane-request-routes';
import { getReactiveValueUntil } from 'corvane-utils';
import type {
  CreateUploadFileToTemporaryStorageFn,
  TemporaryUploadDeps,
  UploadCallbacks,
} from '../attachment/temporaryUpload.ts';
import { toArrayBuffer } from '../attachment/toArrayBuffer.ts';
import { explainLoss, sendWithRetries } from '../attachment/uploadRetries.ts';

/** An upload has no overall timeout, but one that makes no progress for this long has failed. */
const stallTimeoutMs = 120_000;

interface UploadAttempt extends Pick<UploadCallbacks<string>, 'onProgress'> {
  send: SendUpload;
  signal: AbortSignal;
}

export const createUploadFileToTemporaryStorageFn: CreateUploadFileToTemporaryStorageFn =
  (deps) =>
  (file, { onProgress, onConnectionLost, isServiceReachable, onFinish, send = postFile }) => {
    const controller = new AbortController();
    const { signal } = controller;
    // Nothing refers to the copy that a lost response may leave in the storage.
    const attempt = () => upload(deps, file, { onProgress, send, signal });
    async function uploadPatiently(canReachService: () => Promise<boolean>) {
      const options = { signal, onConnectionLost, isServiceReachable: canReachService };
      const uploaded = await sendWithRetries(attempt, { ...options, isWholeFile: true });
      return explainLoss(uploaded, canReachService);
    }
    const uploading = isServiceReachable ? uploadPatiently(isServiceReachable) : attempt();
    void uploading.then((result) => {
      if (!signal.aborted) onFinish(result);
    });
    return { cancel: () => controller.abort() };
  };

async function upload(
  { apiOrigin, accessTokenManager, globalConfigSDK }: TemporaryUploadDeps,
  file: Blob,
  options: UploadAttempt,
): Promise<EitherResult<string>> {
  const token = await accessTokenManager.getAccessToken();
  if (token.isErr()) return token;
  // An account starts with cached settings, which lack `attachToken` and the session's key. The service's
  // follow once it can be reached.
  await getReactiveValueUntil(globalConfigSDK.getSystemEnvRM(), ({ env }) =>
    Boolean(env.browserSessionKey),
  );
  const settings = await globalConfigSDK.getLatestUserSetting();
  if (settings.isErr()) return settings;
  const { email = '', attachToken = '' } = settings.value;
  const url = `${apiOrigin}/attachment/uploadex?${new URLSearchParams({ e: email, s: attachToken })}`;
  const uploaded = await post(url, token.value, file, options);
  if (uploaded.isOk() || uploaded.value.httpStatus !== 401) return uploaded;
  const renewed = await accessTokenManager.refreshAccessToken(token.value);
  // Its error tells a lost connection from a sign-in that has expired.
  return renewed.isErr() ? renewed : post(url, renewed.value, file, options);
}

async function post(
  url: string,
  token: string,
  file: Blob,
  { onProgress, send, signal }: UploadAttempt,
): Promise<EitherResult<string>> {
  if (signal.aborted) return requestFailed();
  const headers = {
    authorization: `Bearer ${token}`,
    'content-type': 'application/octet-stream',
  };
  const controller = new AbortController();
  const abort = () => controller.abort();
  signal.addEventListener('abort', abort);
  let stallTimer = setTimeout(abort, stallTimeoutMs);
  const response = await send({ url, headers }, file, {
    signal: controller.signal,
    onProgress(loaded) {
      clearTimeout(stallTimer);
      stallTimer = setTimeout(abort, stallTimeoutMs);
      onProgress?.({ loaded, total: file.size });
    },
  });
  clearTimeout(stallTimer);
  if (response.status !== 0) return readResponse(response);
  // The browser doesn't tell a file that it can't read from a lost connection.
  const firstByte = await toArrayBuffer(file.slice(0, 1));
  return firstByte.isErr() ? firstByte : requestFailed();
}

/** The page posts the file itself, so that it streams from disk and never crosses the bridge. */
const postFile: SendUpload = async ({ url, headers }, file, { onProgress, signal }) => {
  const { promise, resolve } = Promise.withResolvers<void>();
  const request = new XMLHttpRequest();
  request.upload.onprogress = ({ loaded }) => onProgress(loaded);
  request.onloadend = () => resolve();
  signal.addEventListener('abort', () => request.abort());
  request.open('POST', url);
  for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
  request.send(file);
  await promise;
  return { status: request.status, text: request.responseText };
};

function readResponse({ status, text }: { status: number; text: string }): EitherResult<string> {
  const response = new URLSearchParams(text);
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
