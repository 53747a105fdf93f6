import { cutMemory } from './cutMemory.ts';

const INITIAL_BYTE_LENGTH = 1024;
/** Room for the data of a whole block. */
const FULL_BYTE_LENGTH = 8192;
/** Memory of finished pages for the next ones, so that an export does not leave gigabytes behind. */
const spareMemory: Buffer[] = [];
const MAXIMUM_SPARE_COUNT = 8;

/** The data of one block while it comes together: bytes are added at the end. */
export class PageBuffer {
  #memory: Buffer = Buffer.allocUnsafe(INITIAL_BYTE_LENGTH);
  #length = 0;

  get length(): number {
    return this.#length;
  }

  /** The underlying buffer. It is replaced when more bytes are added, so don't keep a reference. */
  get memory(): Buffer {
    return this.#memory;
  }

  /** Adds zeros and returns the place where they begin. */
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

  /** Ends the page and returns its bytes. */
  finish(): Uint8Array {
    const { buffer, start } = cutMemory(this.#length);
    const bytes = new Uint8Array(buffer, start, this.#length);
    bytes.set(this.#memory.subarray(0, this.#length));
    if (this.#memory.length === FULL_BYTE_LENGTH && spareMemory.length < MAXIMUM_SPARE_COUNT) {
      spareMemory.push(this.#memory);
    }
    this.#memory = NO_MEMORY;
    return bytes;
  }

  #reserve(byteLength: number): number {
    const start = this.#length;
    this.#length += byteLength;
    if (this.#length > this.#memory.length && this.#memory.length < FULL_BYTE_LENGTH) {
      const memory = spareMemory.pop() ?? Buffer.allocUnsafeSlow(FULL_BYTE_LENGTH);
      memory.set(this.#memory);
      this.#memory = memory;
    }
    return start;
  }
}

const NO_MEMORY = Buffer.alloc(0);

/** How many bytes something takes when it is stored, a text in UTF-16. */
export function getStoredByteLength(content: { byteLength: number } | string): number {
  return typeof content === 'string' ? 2 * content.length : content.byteLength;
}
