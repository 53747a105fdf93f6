const RECORDS_PER_CHUNK = 4096;

/** A growing list of byte records of one length, stored without an object for each of them. */
export class PackedRecords {
  length = 0;
  readonly #recordByteLength: number;
  readonly #chunks: Uint8Array[] = [];

  constructor(recordByteLength: number) {
    this.#recordByteLength = recordByteLength;
  }

  /** Adds a copy of the record. */
  push(record: Uint8Array): void {
    if (this.length % RECORDS_PER_CHUNK === 0) {
      this.#chunks.push(new Uint8Array(RECORDS_PER_CHUNK * this.#recordByteLength));
    }
    this.at(this.length).set(record);
    this.length++;
  }

  /** The bytes of the record at a position. */
  at(position: number): Uint8Array {
    const start = (position % RECORDS_PER_CHUNK) * this.#recordByteLength;
    const chunk = this.#chunks[Math.floor(position / RECORDS_PER_CHUNK)];
    if (!chunk) throw new RangeError(`There is no record ${position}`);
    return chunk.subarray(start, start + this.#recordByteLength);
  }
}
