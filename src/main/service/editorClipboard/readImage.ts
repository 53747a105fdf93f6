/*
 * Turns an image address into a data URL for the editor's clipboard content. The address's scheme
 * picks a resolver, which opens a stream; the stream is read into memory up to a size limit, and
 * its bytes, not its headers, decide the type. One abort signal covers both opening and reading,
 * and failures come back as error results.
 */
import { addAbortSignal, Readable } from 'node:stream';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { mailAttachmentDownloadProtocol } from '#common/customProtocol/index.ts';
import {
  editorImageRequestHeaders,
  type GetResourceAccount,
} from '../resourceRequests/editorImageRequest.ts';
import { imageMime } from './imageMime.ts';

export const MAX_BYTES = 30 * 1024 * 1024;
const readTimeoutMs = 30_000;

type ByteStream = Readable | ReadableStream<Uint8Array>;
export type ResolveImage = (
  src: string,
  signal: AbortSignal,
) => Promise<EitherResult<{ stream: ByteStream }>>;

export const copyFailure = (code: string) => err({ code, reason: 'Cannot copy editor image' });
const readFailure = (signal: AbortSignal) =>
  copyFailure(
    signal.aborted ? GlobalErrCode.REQUEST_TIMEOUT : GlobalErrCode.EDITOR_COPY_IMAGE_READ_FAILED,
  );

/** Resolves to a data URL. Stops reading as soon as the image is too large. */
export async function readImageStream(
  source: ByteStream,
  signal: AbortSignal,
): Promise<EitherResult<string>> {
  const stream = source instanceof Readable ? source : Readable.fromWeb(source);
  const chunks: Buffer[] = [];
  let size = 0;
  try {
    for await (const chunk of addAbortSignal(signal, stream)) {
      size += chunk.length;
      // Counted before the chunk is kept, so the buffers never exceed the limit. Returning from
      // the loop still runs the finally block, which destroys the stream.
      if (size > MAX_BYTES) return copyFailure(GlobalErrCode.EDITOR_COPY_IMAGE_TOO_LARGE);
      chunks.push(chunk);
    }
  } catch {
    return readFailure(signal);
  } finally {
    stream.destroy();
  }
  // An abort that did not interrupt the loop still counts as a timeout.
  if (signal.aborted) return readFailure(signal);
  const bytes = Buffer.concat(chunks);
  const type = imageMime(bytes);
  return type
    ? ok(`data:${type};base64,${bytes.toString('base64')}`)
    : copyFailure(GlobalErrCode.EDITOR_COPY_NOT_IMAGE);
}

/** Resolves and reads an image within one time limit, even when `resolve` ignores the signal. */
export async function readAttachmentImage(
  src: string,
  resolve: ResolveImage,
): Promise<EitherResult<string>> {
  const controller = new AbortController();
  const { signal } = controller;
  const timedOut = Promise.withResolvers<EitherResult<string>>();
  const timer = setTimeout(() => {
    // Aborting comes first because readFailure looks at the signal to tell a timeout from a failed
    // read.
    controller.abort();
    timedOut.resolve(readFailure(signal));
  }, readTimeoutMs);
  // This goes on after a timeout: a stream that is resolved late still reaches readImageStream,
  // where the aborted signal destroys it.
  const read = resolve(src, signal).then(
    (resolved) => (resolved.isErr() ? resolved : readImageStream(resolved.value.stream, signal)),
    () => readFailure(signal),
  );
  try {
    return await Promise.race([read, timedOut.promise]);
  } finally {
    clearTimeout(timer);
  }
}

/** Reads images of the attachment scheme, of an account's server and of the web; never a file. */
export function createReadEditorImage(deps: {
  getAccount: GetResourceAccount;
  resolveAttachment: ResolveImage;
}) {
  const resolveWebImage: ResolveImage = async (url, signal) => {
    const request = { url, method: 'GET', resourceType: 'image', requestHeaders: {} };
    const authorized = await editorImageRequestHeaders(request, deps.getAccount);
    // A cancelled request fails here without being sent.
    if (authorized && 'cancel' in authorized) return readFailure(signal);
    const headers = authorized?.requestHeaders;
    // With account headers, a redirect makes fetch fail, so they are not carried to another
    // address. Without them, redirects are followed as usual.
    const { ok: isOk, body } = await fetch(url, {
      headers,
      signal,
      redirect: headers ? 'error' : 'follow',
    });
    if (isOk && body) return ok({ stream: body });
    // Cancelling the unread body lets its connection go.
    await body?.cancel();
    return readFailure(signal);
  };

  return async (url: string): Promise<EitherResult<string>> => {
    // An address that does not parse has no protocol and ends in the failure below, as do other
    // schemes such as file.
    const protocol = URL.parse(url)?.protocol;
    if (protocol === mailAttachmentDownloadProtocol)
      return readAttachmentImage(url, deps.resolveAttachment);
    if (protocol === 'http:' || protocol === 'https:')
      return readAttachmentImage(url, resolveWebImage);
    return copyFailure(GlobalErrCode.EDITOR_COPY_IMAGE_READ_FAILED);
  };
}
