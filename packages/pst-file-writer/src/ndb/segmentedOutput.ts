import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { toPSTFileWriterCause } from '../binary/pstWriterError.ts';
import { UNICODE_NDB_ALLOCATION } from './allocationLayout.ts';
import type { RandomAccessSink } from './randomAccessSink.ts';

const { allocationMapInterval, firstAllocationMapOffset } = UNICODE_NDB_ALLOCATION;
/** Four stretches, about 1 MB: one write for each block would take five times as long. */
const SEGMENT_BYTE_LENGTH = 4 * allocationMapInterval;

/**
 * Gathers blocks and pages into large writes. While one segment is on its way to the disk, the next
 * one fills. Segments begin where stretches do, so that the maps of a stretch travel with it.
 */
export class SegmentedOutput {
  readonly #sink: RandomAccessSink;
  #segment = Buffer.alloc(SEGMENT_BYTE_LENGTH);
  #spareSegment = Buffer.alloc(SEGMENT_BYTE_LENGTH);
  #segmentOffset: number = firstAllocationMapOffset;
  /** The end of the last stretch in the segment that something was written to. */
  #segmentEnd: number = firstAllocationMapOffset;
  #capacity = 0;
  #writeInFlight: Promise<EitherResult<unknown>> = Promise.resolve(ok());

  constructor(sink: RandomAccessSink) {
    this.#sink = sink;
  }

  /** The memory for a range that begins in or behind the current segment, within one stretch. */
  async reserve(fileOffset: number, byteLength: number): Promise<EitherResult<Buffer>> {
    while (fileOffset >= this.#segmentOffset + SEGMENT_BYTE_LENGTH) {
      const flushed = await this.#startNextSegment();
      if (flushed.isErr()) return flushed;
    }
    this.#segmentEnd = Math.max(this.#segmentEnd, endOfStretch(fileOffset));
    const start = fileOffset - this.#segmentOffset;
    return ok(this.#segment.subarray(start, start + byteLength));
  }

  /** Writes bytes anywhere; those in front of the current segment go to the sink at once. */
  async write(bytes: Uint8Array, fileOffset: number): Promise<EitherResult<unknown>> {
    if (fileOffset < this.#segmentOffset) {
      const written = await this.#writeInFlight;
      return written.isErr() ? written : this.#writeToSink(bytes, fileOffset);
    }
    const target = await this.reserve(fileOffset, bytes.length);
    return target.applyOnOk((memory) => memory.set(bytes));
  }

  /** Brings everything to the sink. */
  async flush(): Promise<EitherResult<unknown>> {
    const flushed = await this.#startNextSegment();
    return flushed.isErr() ? flushed : this.#writeInFlight;
  }

  /** Waits until the sink is no longer in use. */
  async settle(): Promise<void> {
    await this.#writeInFlight;
  }

  async #startNextSegment(): Promise<EitherResult<unknown>> {
    const written = await this.#writeInFlight;
    if (written.isErr()) return written;
    const grown = await this.#ensureCapacity(this.#segmentEnd);
    if (grown.isErr()) return grown;

    const used = this.#segment.subarray(0, this.#segmentEnd - this.#segmentOffset);
    this.#writeInFlight = this.#writeToSink(used, this.#segmentOffset);
    [this.#segment, this.#spareSegment] = [this.#spareSegment, this.#segment];
    this.#segment.fill(0);
    this.#segmentOffset += SEGMENT_BYTE_LENGTH;
    this.#segmentEnd = this.#segmentOffset;
    return ok();
  }

  async #ensureCapacity(required: number): Promise<EitherResult<unknown>> {
    if (required <= this.#capacity) return ok();
    const resized = await this.#guard(() => this.#sink.resize(BigInt(required)));
    if (resized.isOk()) this.#capacity = required;
    return resized;
  }

  #writeToSink(bytes: Uint8Array, fileOffset: number): Promise<EitherResult<unknown>> {
    return this.#guard(() => this.#sink.write(bytes, BigInt(fileOffset)));
  }

  /** A write may fail while nobody waits for it, so a sink that throws must not end the process. */
  async #guard(operation: () => Promise<EitherResult<unknown>>): Promise<EitherResult<unknown>> {
    try {
      return await operation();
    } catch (cause) {
      return err({
        code: GlobalErrCode.IO_WRITE_FILE_ERROR,
        reason: 'PST output failed',
        cause: toPSTFileWriterCause(cause),
      });
    }
  }
}

function endOfStretch(fileOffset: number): number {
  const stretch = Math.floor((fileOffset - firstAllocationMapOffset) / allocationMapInterval);
  return firstAllocationMapOffset + (stretch + 1) * allocationMapInterval;
}
