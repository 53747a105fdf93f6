import type { EitherResult } from 'corvane-err-utils';

/** The file that is being written. Failures come as Results. */
export interface RandomAccessSink {
  /** Sets the length of the file. */
  resize(byteLength: bigint): Promise<EitherResult<unknown>>;
  /** Writes all the bytes at a place; they are reused once the promise has settled. */
  write(bytes: Uint8Array, fileOffset: bigint): Promise<EitherResult<unknown>>;
}
