const INITIAL_BYTE_LENGTH = 1024;

/** Bytes that are added at the end; the memory behind them grows with need. */
export class GrowingBuffer {
  #memory = Buffer.allocUnsafe(INITIAL_BYTE_LENGTH);
  #length = 0;

  get length(): number {
    return this.#length;
  }

  /** The bytes so far. They move when more are added, so ask again instead of keeping them. */
  get bytes(): Buffer {
    return this.#memory.subarray(0, this.#length);
  }

  /** Adds zeros and gives the place where they begin. */
  extend(byteLength: number): number {
    const start = this.#length;
    this.#length += byteLength;
    if (this.#length > this.#memory.length) {
      const memory = Buffer.allocUnsafe(Math.max(this.#length, 2 * this.#memory.length));
      memory.set(this.#memory.subarray(0, start));
      this.#memory = memory;
    }
    this.#memory.fill(0, start, this.#length);
    return start;
  }

  /** Adds a copy of the bytes and gives the place where it begins. */
  append(bytes: Uint8Array): number {
    const start = this.extend(bytes.length);
    this.#memory.set(bytes, start);
    return start;
  }
}
