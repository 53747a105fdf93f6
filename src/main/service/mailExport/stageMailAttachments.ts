import { setImmediate } from 'node:timers/promises';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { AttachmentSource, PstAttachment } from 'pst-file-writer';
import { messageOf } from '../../utils/exceptions.ts';
import { causeOf, type ExportError, exportCancelled, retryable } from './exportErrors.ts';

const MAXIMUM_ATTACHMENT_BYTE_LENGTH = 0x7fffffff;
/** A fast connection would otherwise deliver megabytes in one turn of the event loop. */
const BYTES_PER_TURN = 256 * 1024;

const MAXIMUM_REREADS = 4;

/** Takes the attachments of almost every mail. Only as much as they fill counts as used memory. */
const STAGING_BYTE_LENGTH = 64 * 1024 * 1024;

/**
 * Memory for the attachments of one mail after another. If each mail had its own, hundreds of
 * megabytes would pile up until they are collected.
 */
export class StagingMemory {
  readonly #memory = Buffer.allocUnsafeSlow(STAGING_BYTE_LENGTH);
  #usedByteLength = 0;

  take(byteLength: number): Buffer {
    const start = this.#usedByteLength;
    if (start + byteLength > STAGING_BYTE_LENGTH) return Buffer.allocUnsafe(byteLength);
    this.#usedByteLength += byteLength;
    return this.#memory.subarray(start, start + byteLength);
  }

  /** What was taken before can be overwritten from now on. */
  reset(): void {
    this.#usedByteLength = 0;
  }
}

/**
 * Reads a mail's attachments into memory, which is valid until the next mail's are read. A source
 * that fails inside the writer would end the whole file; here it only fails this mail, which can be
 * tried again.
 */
export async function stageMailAttachments({
  attachments,
  signal,
  memory,
}: {
  attachments: readonly PstAttachment[];
  signal: AbortSignal;
  memory: StagingMemory;
}): Promise<EitherResult<PstAttachment[], ExportError>> {
  const staged: PstAttachment[] = [];
  memory.reset();
  for (const attachment of attachments) {
    if (signal.aborted) return exportCancelled();
    const stage = () => stageAttachment(attachment.source, signal, memory);
    let bytes = await stage();
    for (let retry = 0; retry < MAXIMUM_REREADS && isInterrupted(bytes); retry++) {
      bytes = await stage();
    }
    if (bytes.isErr()) return bytes;
    staged.push({ ...attachment, source: createMemorySource(bytes.value) });
  }
  return ok(staged);
}

/** The connection was lost in the middle. Opening the source again waits until it is back. */
function isInterrupted(bytes: EitherResult<unknown, ExportError>): boolean {
  return (
    bytes.isErr() &&
    bytes.value.code === GlobalErrCode.MAIL_EXPORT_ATTACHMENT_READ_FAILED &&
    bytes.value.retryBeforeWrite !== undefined
  );
}

export async function stageAttachment(
  source: AttachmentSource,
  signal: AbortSignal,
  memory: StagingMemory,
): Promise<EitherResult<Uint8Array, ExportError>> {
  const { byteLength } = source;
  if (
    !Number.isInteger(byteLength) ||
    byteLength < 0 ||
    byteLength > MAXIMUM_ATTACHMENT_BYTE_LENGTH
  ) {
    const code = GlobalErrCode.PST_WRITER_INVALID_MESSAGE;
    return err({ code, reason: `A PST file cannot hold an attachment of ${byteLength} bytes` });
  }

  let failure: ExportError | undefined;
  let received = 0;
  let turnEnd = BYTES_PER_TURN;
  let bytes: Buffer;
  try {
    const opened = await source.open();
    if (opened.isErr()) return retryable(opened.value);
    // Copying chunks as they arrive avoids holding the attachment twice.
    bytes = memory.take(byteLength);
    for await (const chunk of opened.value) {
      if (signal.aborted) {
        failure = exportCancelled().value;
        break;
      }
      if (chunk.isErr()) {
        failure = retryable(chunk.value).value;
        break;
      }
      received += chunk.value.length;
      if (received > byteLength) break;
      bytes.set(chunk.value, received - chunk.value.length);
      if (received < turnEnd) continue;
      turnEnd = received + BYTES_PER_TURN;
      await setImmediate();
    }
  } catch (exception) {
    if (failure) return err({ ...failure, retryBeforeWrite: undefined });
    const code = GlobalErrCode.MAIL_EXPORT_ATTACHMENT_READ_FAILED;
    const reason = `Failed to stage attachment: ${messageOf(exception)}`;
    return err({ code, reason, ...causeOf(exception) });
  }
  if (failure) return err(failure);
  if (signal.aborted) return exportCancelled();
  if (received === byteLength) return ok(bytes);
  const fault = received < byteLength ? 'reached EOF before' : 'returned bytes beyond';
  return retryable({
    code: GlobalErrCode.PST_WRITER_INVALID_ATTACHMENT_SOURCE,
    reason: `Attachment source ${fault} its declared length`,
  });
}

function createMemorySource(bytes: Uint8Array): AttachmentSource {
  async function* chunks() {
    yield ok(bytes);
  }
  return { byteLength: bytes.length, open: async () => ok(chunks()) };
}
