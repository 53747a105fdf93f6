import { closeSync, fstatSync, openSync, readSync } from 'node:fs';
import { check } from './PstFormatError.ts';

const WINDOW_SIZE = 256 * 1024;

/** Reads a file through one reused buffer, and reads ahead while the reads run forward. */
export class FileWindow {
  readonly size: number;
  readonly #file: number;
  readonly #buffer = Buffer.alloc(WINDOW_SIZE);
  #start = 0;
  #end = 0;

  constructor(path: string) {
    this.#file = openSync(path, 'r');
    this.size = fstatSync(this.#file).size;
  }

  /** The result is only valid until the next call. */
  read(offset: number, length: number): Buffer {
    if (offset < this.#start || offset + length > this.#end) this.#fill(offset, length);
    return this.#buffer.subarray(offset - this.#start, offset - this.#start + length);
  }

  close(): void {
    closeSync(this.#file);
  }

  #fill(offset: number, length: number): void {
    const isForward = offset >= this.#start && offset <= this.#end + length;
    const ahead = isForward ? Math.min(4 * (this.#end - this.#start), WINDOW_SIZE) : 0;
    const wanted = Math.max(length, ahead);
    this.#start = offset;
    this.#end = offset;
    while (this.#end < offset + length) {
      const filled = this.#end - offset;
      const count = readSync(this.#file, this.#buffer, filled, wanted - filled, this.#end);
      check(count > 0, `The file ends before offset ${offset + length}`);
      this.#end += count;
    }
  }
}
