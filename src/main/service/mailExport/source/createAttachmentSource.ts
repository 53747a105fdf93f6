import type { Readable } from 'node:stream';
import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { CoreApiAttachment, CoreApiMail } from 'corvane-incremental-sync';
import type { AttachmentSource } from 'pst-file-writer';
import { messageOf } from '../../../utils/exceptions.ts';
import { retryWithBackOff } from '../../../utils/retryWithBackOff.ts';
import type { GetMailAttachmentContentStream } from '../../attachment/index.ts';
import { causeOf, exportCancelled } from '../exportErrors.ts';

const ATTACHMENT_RESPONSE_HEADER_TIMEOUT_MS = 20_000;
const ATTACHMENT_STREAM_IDLE_TIMEOUT_MS = 60_000;

/** An attachment that is downloaded from the account when it is opened. */
export function createAttachmentSource({
  attachment,
  mail,
  folderId,
  signal,
  getMailAttachmentContentStream,
}: {
  attachment: CoreApiAttachment;
  mail: CoreApiMail;
  folderId: string;
  signal: AbortSignal;
  getMailAttachmentContentStream: GetMailAttachmentContentStream;
}): AttachmentSource {
  function inFolder(error: BasicError) {
    const reason = `Failed to export message in folderId=${folderId}: ${error.reason}`;
    return err({ ...error, reason });
  }

  async function* readChunks(stream: Readable): AsyncGenerator<EitherResult<Uint8Array>> {
    const iterator: AsyncIterator<Uint8Array> = stream[Symbol.asyncIterator]();
    const wait = { attachmentName: attachment.name, iterator, signal, stream };
    try {
      for (;;) {
        const step = await waitForStreamChunk(wait);
        if (step.isErr()) return yield inFolder(step.value);
        if (step.value.done) return;
        if (step.value.value.length > 0) yield ok(step.value.value);
      }
    } finally {
      stream.destroy();
      await iterator.return?.();
    }
  }

  return {
    byteLength: attachment.size,
    async open() {
      const control = { signal, responseHeaderTimeoutMs: ATTACHMENT_RESPONSE_HEADER_TIMEOUT_MS };
      const download = () => getMailAttachmentContentStream(mail, attachment, control);
      const stream = await retryWithBackOff(download, signal);
      if (stream.isOk()) return ok(readChunks(stream.value));
      return signal.aborted ? exportCancelled(stream.value) : inFolder(stream.value);
    },
  };
}

/** Waits for the next chunk. An abort or a stall destroys the stream. */
export async function waitForStreamChunk({
  attachmentName,
  iterator,
  signal,
  stream,
}: {
  attachmentName: string;
  iterator: AsyncIterator<Uint8Array>;
  signal: AbortSignal;
  stream: Readable;
}): Promise<EitherResult<IteratorResult<Uint8Array>>> {
  const { promise, resolve } = Promise.withResolvers<EitherResult<IteratorResult<Uint8Array>>>();

  function fail(exception: unknown) {
    const code = GlobalErrCode.MAIL_EXPORT_ATTACHMENT_READ_FAILED;
    const reason = `Failed to read attachment ${attachmentName}: ${messageOf(exception)}`;
    resolve(err({ code, reason, ...causeOf(exception) }));
  }
  function destroy(cause: Error) {
    // Before the first read nothing listens, and an unheard error ends the process.
    stream.once('error', () => undefined).destroy(cause);
    return cause;
  }
  function abort() {
    const { cause = new Error('Attachment stream read was aborted') } = causeOf(signal.reason);
    resolve(exportCancelled(destroy(cause)));
  }

  const timer = setTimeout(() => {
    const message = `Attachment stream made no progress for ${ATTACHMENT_STREAM_IDLE_TIMEOUT_MS} ms`;
    fail(destroy(new Error(message)));
  }, ATTACHMENT_STREAM_IDLE_TIMEOUT_MS);
  signal.addEventListener('abort', abort);
  if (signal.aborted) abort();
  else iterator.next().then((step) => resolve(ok(step)), fail);
  const result = await promise;
  clearTimeout(timer);
  signal.removeEventListener('abort', abort);
  return result;
}
