import type { EitherResult } from 'corvane-err-utils';

/** The file that is being written. Failures come as Results. */
export interface RandomAccessSink {
  /**
   * Writes all the bytes at a place; behind the end, the file grows. Several writes may be under way
   * at once, each to another place. The bytes are reused once the promise has settled.
   */
  write(bytes: Uint8Array, fileOffset: bigint): Promise<EitherResult<unknown>>;
}
