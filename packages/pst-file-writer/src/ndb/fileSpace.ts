import { type EitherResult, ok } from 'corvane-err-utils';
import { type FinishedAllocation, type MapPage, UnicodeNdbAllocator } from './allocator.ts';
import { getUnicodeBlockAllocationByteLength } from './block.ts';
import type { RandomAccessSink } from './randomAccessSink.ts';
import { SegmentedOutput } from './segmentedOutput.ts';

/** The room of the file: finds a place for each block and page and brings it there. */
export class FileSpace {
  readonly #allocator = new UnicodeNdbAllocator();
  readonly #output: SegmentedOutput;

  constructor(sink: RandomAccessSink) {
    this.#output = new SegmentedOutput(sink);
  }

  /** Finds a place for a block that stores so many bytes, has it encoded there and gives the place. */
  async writeBlock(
    rawByteLength: number,
    encode: (place: { fileOffset: bigint; target: Buffer }) => EitherResult<unknown>,
  ): Promise<EitherResult<bigint>> {
    const byteLength = getUnicodeBlockAllocationByteLength(rawByteLength);
    const allocated = await this.#writeReadyMapPages(this.#allocator.allocateBlock(byteLength));
    if (allocated.isErr()) return allocated;
    const target = await this.#output.reserve(allocated.value, byteLength);
    if (target.isErr()) return target;
    const fileOffset = BigInt(allocated.value);
    const encoded = encode({ fileOffset, target: target.value });
    return encoded.isErr() ? encoded : ok(fileOffset);
  }

  /** Finds a place for a tree page, writes it there and gives the place. */
  async writePage(
    encode: (fileOffset: bigint) => EitherResult<Uint8Array>,
  ): Promise<EitherResult<bigint>> {
    const allocated = await this.#writeReadyMapPages(this.#allocator.allocatePage());
    if (allocated.isErr()) return allocated;
    const fileOffset = BigInt(allocated.value);
    const page = encode(fileOffset);
    if (page.isErr()) return page;
    const written = await this.#output.write(page.value, allocated.value);
    return written.isErr() ? written : ok(fileOffset);
  }

  /** Writes something that has a fixed place. */
  async writeFixed(bytes: Uint8Array, fileOffset: number): Promise<EitherResult<unknown>> {
    return this.#output.write(bytes, fileOffset);
  }

  /** Writes the allocation maps that are still missing and brings everything to the sink. */
  async finish(densityListPageId: bigint): Promise<EitherResult<FinishedAllocation>> {
    const allocation = this.#allocator.finish(densityListPageId);
    if (allocation.isErr()) return allocation;
    const written = await this.#writeMapPages(allocation.value.pages);
    if (written.isErr()) return written;
    const flushed = await this.#output.flush();
    return flushed.isErr() ? flushed : allocation;
  }

  /** Waits until the sink is no longer in use. */
  async settle(): Promise<void> {
    await this.#output.settle();
  }

  /** An allocation may have completed the maps of the stretch before: they go out with its data. */
  async #writeReadyMapPages(allocated: EitherResult<number>): Promise<EitherResult<number>> {
    const pages = this.#allocator.takeReadyMapPages();
    if (allocated.isErr() || pages.length === 0) return allocated;
    const written = await this.#writeMapPages(pages);
    return written.isErr() ? written : allocated;
  }

  async #writeMapPages(pages: readonly MapPage[]): Promise<EitherResult<unknown>> {
    for (const { bytes, fileOffset } of pages) {
      const written = await this.#output.write(bytes, fileOffset);
      if (written.isErr()) return written;
    }
    return ok();
  }
}
