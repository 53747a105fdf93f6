/** Cuts a sequence of chunks of any size into pieces of one size. */
export class PieceCutter {
  readonly #pieceByteLength: number;
  readonly #rest: Uint8Array;
  #restByteLength = 0;

  constructor(pieceByteLength: number) {
    this.#pieceByteLength = pieceByteLength;
    this.#rest = new Uint8Array(pieceByteLength);
  }

  /** The pieces that the next chunk completes; each is valid until the next one is requested. */
  *cut(chunk: Uint8Array): Generator<Uint8Array> {
    let position = 0;
    while (position < chunk.length) {
      const missing = this.#pieceByteLength - this.#restByteLength;
      const part = chunk.subarray(position, position + missing);
      position += part.length;
      if (part.length === this.#pieceByteLength) {
        yield part;
        continue;
      }
      this.#rest.set(part, this.#restByteLength);
      this.#restByteLength += part.length;
      if (this.#restByteLength === this.#pieceByteLength) {
        this.#restByteLength = 0;
        yield this.#rest;
      }
    }
  }

  /** What is left over, shorter than a piece and possibly empty. */
  get rest(): Uint8Array {
    return this.#rest.subarray(0, this.#restByteLength);
  }
}
