import { type EitherResult, ok } from 'corvane-err-utils';
import { pstWriterError, toPSTFileWriterCause } from '../binary/pstWriterError.ts';
import { PieceCutter } from './pieceCutter.ts';

/** Bytes of known length that are read when they are written: an attachment, or a long text. */
export interface AttachmentSource {
  byteLength: number;
  open(): Promise<EitherResult<AsyncIterable<EitherResult<Uint8Array>>>>;
}

type PieceHandler = (piece: Uint8Array) => EitherResult<unknown> | Promise<EitherResult<unknown>>;

/**
 * Reads a source to its end and hands on its bytes in pieces of one length, the last one shorter. A
 * piece is valid until its handler has resolved. The source is closed on every exit path.
 */
export async function consumeSource(
  source: AttachmentSource,
  pieceByteLength: number,
  handlePiece: PieceHandler,
): Promise<EitherResult<unknown>> {
  const opened = await attempt('open', async () => {
    const sequence = await source.open();
    return sequence.applyOnOk((chunks) => chunks[Symbol.asyncIterator]());
  });
  if (opened.isErr()) return opened;
  const chunks = opened.value;
  const consumed = await consumeChunks(chunks, source.byteLength, pieceByteLength, handlePiece);
  const closed = await attempt('close', async () => ok(await chunks.return?.()));
  return consumed.isErr() ? consumed : closed;
}

async function consumeChunks(
  chunks: AsyncIterator<EitherResult<Uint8Array>>,
  declaredByteLength: number,
  pieceByteLength: number,
  handlePiece: PieceHandler,
): Promise<EitherResult<unknown>> {
  const cutter = new PieceCutter(pieceByteLength);
  let received = 0;
  for (;;) {
    const chunk = await attempt('read', async () => {
      const step = await chunks.next();
      return step.done ? ok() : step.value;
    });
    if (chunk.isErr()) return chunk;
    if (chunk.value === undefined) break;

    received += chunk.value.length;
    if (received > declaredByteLength) {
      return wrongLength('Attachment source returned bytes beyond its declared length');
    }
    for (const piece of cutter.cut(chunk.value)) {
      const handled = await handlePiece(piece);
      if (handled.isErr()) return handled;
    }
  }
  if (received < declaredByteLength) {
    return wrongLength('Attachment source reached EOF before its declared length');
  }
  return cutter.rest.length > 0 ? handlePiece(cutter.rest) : ok();
}

const BOUNDARY_ERROR_CODE = {
  open: 'PST_WRITER_ATTACHMENT_SOURCE_OPEN_FAILED',
  read: 'PST_WRITER_ATTACHMENT_SOURCE_READ_FAILED',
  close: 'PST_WRITER_ATTACHMENT_SOURCE_CLOSE_FAILED',
} as const;
type SourceOperation = keyof typeof BOUNDARY_ERROR_CODE;

/** Runs one operation of a source; what it throws or returns as a failure becomes the cause. */
async function attempt<T>(
  operation: SourceOperation,
  run: () => Promise<EitherResult<T>>,
): Promise<EitherResult<T>> {
  try {
    const result = await run();
    return result.isErr() ? sourceBoundaryError(operation, result.value) : result;
  } catch (cause) {
    return sourceBoundaryError(operation, cause);
  }
}

function sourceBoundaryError(operation: SourceOperation, cause: unknown) {
  return pstWriterError(
    BOUNDARY_ERROR_CODE[operation],
    `Attachment source ${operation} failed`,
    toPSTFileWriterCause(cause),
  );
}

function wrongLength(reason: string) {
  return pstWriterError('PST_WRITER_INVALID_ATTACHMENT_SOURCE', reason);
}
