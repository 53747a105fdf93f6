import { type BasicError, type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import { blobToDataUrl } from 'corvane-utils/dom';

/** Reads a resource of the service or of the host as a data URL. */
export async function resolveRemoteFileDataUrl(url: string): Promise<EitherResult<string>> {
  return readDataUrl(url);
}

/** The same, with cancellation and a timeout. */
export async function readResourceAsDataUrl(
  url: string,
  { signal, timeoutMs }: { signal: AbortSignal; timeoutMs: number },
): Promise<EitherResult<string>> {
  const timeout = AbortSignal.timeout(timeoutMs);
  const dataUrl = await readDataUrl(url, AbortSignal.any([signal, timeout]));
  if (dataUrl.isOk() || signal.aborted || !timeout.aborted) return dataUrl;
  return err({ ...dataUrl.value, code: GlobalErrCode.REQUEST_TIMEOUT });
}

async function readDataUrl(url: string, signal?: AbortSignal): Promise<EitherResult<string>> {
  const fail = (reason: string, details: Partial<BasicError>) =>
    err({
      ...details,
      code: GlobalErrCode.RESOLVE_IMG_DATA_URL_LOAD_FAILED,
      reason: `${reason} (src: ${url})`,
    });
  try {
    const response = await fetch(url, { signal });
    // The page that tells of an error is no picture.
    if (!response.ok) return fail('Resolve img data url failed.', { httpStatus: response.status });
    const dataUrl = await blobToDataUrl(await response.blob());
    return dataUrl.isOk() ? dataUrl : fail('Read ad data url failed.', { cause: dataUrl.value });
  } catch (cause) {
    return fail('Resolve img data url failed.', { cause });
  }
}
