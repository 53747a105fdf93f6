import { check } from './PstFormatError.ts';

const MINIMUM_BYTES = 128 * 2 ** 20;
const MAXIMUM_BYTES = 2 * 2 ** 30;

/**
 * Limits the time and memory of one reading step. Nodes may share blocks, so a crafted file of a
 * few kilobytes with valid checksums can describe terabytes.
 */
export class ReadBudget {
  readonly #limit: number;
  #spent = 0;

  constructor(fileSize: number) {
    this.#limit = Math.min(MINIMUM_BYTES + 2 * fileSize, MAXIMUM_BYTES);
  }

  spend(byteCount: number): void {
    this.#spent += byteCount;
    check(this.#spent <= this.#limit, 'The file describes far more data than it holds');
  }

  reset(): void {
    this.#spent = 0;
  }
}
