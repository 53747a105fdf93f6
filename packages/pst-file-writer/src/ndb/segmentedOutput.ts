import { setImmediate } from 'node:timers/promises';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { toPSTFileWriterCause } from '../binary/pstWriterError.ts';
import { UNICODE_NDB_ALLOCATION } from './allocationLayout.ts';
import type { RandomAccessSink } from './randomAccessSink.ts';

const { allocationMapInterval, firstAllocationMapOffset } = UNICODE_NDB_ALLOCATION;
/** Four stretches, about 1 MB: one write for each block would take five times as long. */
const SEGMENT_BYTE_LENGTH = 4 * allocationMapInterval;
const MAXIMUM_WRITES_IN_FLIGHT = 4;
const LONGEST_TURN_MS = 10;

/**
 * Gathers blocks and pages into large writes. While full segments are on their way to the disk, the
 * next one fills. Segments begin where stretches do, so that the maps of a stretch travel with it.
 */
export class SegmentedOutput {
  readonly #sink: RandomAccessSink;
  #segment: Buffer = Buffer.allocUnsafeSlow(SEGMENT_BYTE_LENGTH);
  #segmentOffset: number = firstAllocationMapOffset;
  /** Up to here the segment has its content; behind it may stand what an earlier one left. */
  #end: number = firstAllocationMapOffset;
  readonly #spareSegments: Buffer[] = [];
  readonly #writesInFlight: Promise<void>[] = [];
  #turnStart = performance.now();
  #outcome: EitherResult<unknown> = ok();

  constructor(sink: RandomAccessSink) {
    this.#sink = sink;
  }

  /**
   * To be called after every block or page: lets others have their turn of the event loop, waits
   * when the disk is far behind, and returns the first failure of any write so far.
   */
  async catchUp(): Promise<EitherResult<unknown>> {
    if (performance.now() - this.#turnStart > LONGEST_TURN_MS) {
      await setImmediate();
      this.#turnStart = performance.now();
    }
    while (this.#writesInFlight.length > MAXIMUM_WRITES_IN_FLIGHT) await this.#finishOldestWrite();
    return this.#outcome;
  }

  /** The memory of a range that lies behind everything so far and within one stretch. */
  append(fileOffset: number, byteLength: number): Buffer {
    if (fileOffset >= this.#segmentOffset + SEGMENT_BYTE_LENGTH) this.#startNextSegment();
    this.#fillGap(fileOffset);
    this.#end = fileOffset + byteLength;
    const start = fileOffset - this.#segmentOffset;
    return this.#segment.subarray(start, start + byteLength);
  }

  /** Puts bytes into a gap of the current segment. */
  insert(bytes: Uint8Array, fileOffset: number): void {
    this.#segment.set(bytes, fileOffset - this.#segmentOffset);
  }

  /** Brings everything to the sink, up to the end of the last stretch. */
  async flush(): Promise<EitherResult<unknown>> {
    this.#startNextSegment();
    await this.settle();
    return this.#outcome;
  }

  /** Writes bytes into a part of the file that was flushed, or in front of all segments. */
  async overwrite(bytes: Uint8Array, fileOffset: number): Promise<EitherResult<unknown>> {
    // Nobody may be waiting for a write that fails, so a sink that throws must not end the process.
    try {
      return await this.#sink.write(bytes, BigInt(fileOffset));
    } catch (cause) {
      return err({
        code: GlobalErrCode.IO_WRITE_FILE_ERROR,
        reason: 'PST output failed',
        cause: toPSTFileWriterCause(cause),
      });
    }
  }

  /** Waits until the sink is no longer in use. */
  async settle(): Promise<void> {
    while (this.#writesInFlight.length > 0) await this.#finishOldestWrite();
  }

  async #finishOldestWrite(): Promise<void> {
    await this.#writesInFlight[0];
    this.#writesInFlight.shift();
  }

  #startNextSegment(): void {
    this.#fillGap(endOfStretch(this.#end));
    this.#writesInFlight.push(this.#writeSegment(this.#segment, this.#segmentOffset, this.#end));
    this.#segment = this.#spareSegments.pop() ?? Buffer.allocUnsafeSlow(SEGMENT_BYTE_LENGTH);
    this.#segmentOffset += SEGMENT_BYTE_LENGTH;
    this.#end = this.#segmentOffset;
  }

  #fillGap(fileOffset: number): void {
    this.#segment.fill(0, this.#end - this.#segmentOffset, fileOffset - this.#segmentOffset);
    this.#end = fileOffset;
  }

  async #writeSegment(segment: Buffer, start: number, end: number): Promise<void> {
    const written = await this.overwrite(segment.subarray(0, end - start), start);
    if (written.isErr() && this.#outcome.isOk()) this.#outcome = written;
    this.#spareSegments.push(segment);
  }
}

/** The end of the stretch in which something ends; even an empty file has one stretch. */
function endOfStretch(end: number): number {
  const stretches = Math.ceil((end - firstAllocationMapOffset) / allocationMapInterval);
  return firstAllocationMapOffset + Math.max(1, stretches) * allocationMapInterval;
}
