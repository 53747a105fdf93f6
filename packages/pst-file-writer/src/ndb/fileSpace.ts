import { type EitherResult, ok } from 'corvane-err-utils';
import { type FinishedAllocation, UnicodeNdbAllocator } from './allocator.ts';
import { getUnicodeBlockAllocationByteLength } from './block.ts';
import { NDB_PAGE_BYTE_LENGTH } from './page.ts';
import type { RandomAccessSink } from './randomAccessSink.ts';
import { SegmentedOutput } from './segmentedOutput.ts';

/**
 * The room of the file: finds a place for each block and page and puts it there. Both happen in
 * memory; `catchUp` after each of them keeps that memory small.
 */
export class FileSpace {
  readonly #allocator = new UnicodeNdbAllocator();
  readonly #output: SegmentedOutput;

  constructor(sink: RandomAccessSink) {
    this.#output = new SegmentedOutput(sink);
  }

  /** Has a block that stores so many bytes encoded in its place, and returns the place. */
  writeBlock(
    rawByteLength: number,
    encode: (place: { fileOffset: bigint; target: Buffer }) => EitherResult<unknown>,
  ): EitherResult<bigint> {
    const byteLength = getUnicodeBlockAllocationByteLength(rawByteLength);
    const allocated = this.#allocator.allocateBlock(byteLength);
    if (allocated.isErr()) return allocated;
    const fileOffset = BigInt(allocated.value);
    const encoded = encode({ fileOffset, target: this.#append(allocated.value, byteLength) });
    return encoded.isErr() ? encoded : ok(fileOffset);
  }

  /** Puts a tree page in its place and returns the place. */
  writePage(encode: (fileOffset: bigint) => EitherResult<Uint8Array>): EitherResult<bigint> {
    const allocated = this.#allocator.allocatePage();
    if (allocated.isErr()) return allocated;
    const fileOffset = BigInt(allocated.value);
    const page = encode(fileOffset);
    if (page.isErr()) return page;
    this.#append(allocated.value, NDB_PAGE_BYTE_LENGTH).set(page.value);
    return ok(fileOffset);
  }

  /** Waits if the disk is behind, and returns the first failure of any write so far. */
  catchUp(): Promise<EitherResult<unknown>> {
    return this.#output.catchUp();
  }

  /** Brings everything to the sink, with the allocation maps that were still missing. */
  async finish(densityListPageId: bigint): Promise<EitherResult<FinishedAllocation>> {
    const allocation = this.#allocator.finish(densityListPageId);
    if (allocation.isErr()) return allocation;
    const flushed = await this.#output.flush();
    if (flushed.isErr()) return flushed;
    for (const { bytes, fileOffset } of allocation.value.pages) {
      const written = await this.#output.overwrite(bytes, fileOffset);
      if (written.isErr()) return written;
    }
    return allocation;
  }

  /** Writes something that has a fixed place; only after `finish`. */
  writeFixed(bytes: Uint8Array, fileOffset: number): Promise<EitherResult<unknown>> {
    return this.#output.overwrite(bytes, fileOffset);
  }

  /** Waits until the sink is no longer in use. */
  settle(): Promise<void> {
    return this.#output.settle();
  }

  /** An allocation may have completed the maps of the stretch before: they go out with its data. */
  #append(fileOffset: number, byteLength: number): Buffer {
    for (const page of this.#allocator.takeReadyMapPages()) {
      this.#output.insert(page.bytes, page.fileOffset);
    }
    return this.#output.append(fileOffset, byteLength);
  }
}
