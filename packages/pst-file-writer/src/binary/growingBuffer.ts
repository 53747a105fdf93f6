const INITIAL_BYTE_LENGTH = 2048;

/** Bytes that are added at the end; the memory behind them grows with need. */
export class GrowingBuffer {
  #memory = Buffer.allocUnsafe(INITIAL_BYTE_LENGTH);
  #length = 0;

  get length(): number {
    return this.#length;
  }

  /** The memory with the bytes. They move when more are added, so ask again instead of keeping it. */
  get memory(): Buffer {
    return this.#memory;
  }

  /** The bytes so far. */
  get bytes(): Buffer {
    return this.#memory.subarray(0, this.#length);
  }

  /** Adds zeros and gives the place where they begin. */
  extend(byteLength: number): number {
    const start = this.#reserve(byteLength);
    this.#memory.fill(0, start, this.#length);
    return start;
  }

  /** Adds a copy of bytes, or a text in UTF-16. */
  append(content: Uint8Array | string): void {
    const start = this.#reserve(getStoredByteLength(content));
    if (typeof content === 'string') this.#memory.write(content, start, 'utf16le');
    else this.#memory.set(content, start);
  }

  #reserve(byteLength: number): number {
    const start = this.#length;
    this.#length += byteLength;
    if (this.#length > this.#memory.length) {
      const memory = Buffer.allocUnsafe(Math.max(this.#length, 4 * this.#memory.length));
      memory.set(this.#memory);
      this.#memory = memory;
    }
    return start;
  }
}

/** How many bytes something takes when it is stored, a text in UTF-16. */
export function getStoredByteLength(content: { byteLength: number } | string): number {
  return typeof content === 'string' ? 2 * content.length : content.byteLength;
}
