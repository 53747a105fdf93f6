/*
 * Lays out a structure field by field: each write claims its bytes through one shared cursor, then
 * stores them there, lowest byte first. Callers must therefore write fields in their stored order.
 */
import { cutMemory } from './cutMemory.ts';

/** Fills one structure of known size from its first byte on; what no write reaches stays zero. */
export class LittleEndianBufferWriter {
  /**
   * Both views cover the same bytes, which may lie inside a buffer shared with other structures,
   * so `bytes.buffer` can hold more than this one.
   */
  readonly bytes: Uint8Array;
  readonly view: DataView;
  offset = 0;

  constructor(byteLength: number) {
    const { buffer, start } = cutMemory(byteLength);
    this.bytes = new Uint8Array(buffer, start, byteLength);
    this.view = new DataView(buffer, start, byteLength);
  }

  writeUint8(value: number): void {
    this.view.setUint8(this.#advance(1), value);
  }

  writeUint16(value: number): void {
    this.view.setUint16(this.#advance(2), value, true);
  }

  writeInt16(value: number): void {
    this.view.setInt16(this.#advance(2), value, true);
  }

  writeUint32(value: number): void {
    this.view.setUint32(this.#advance(4), value, true);
  }

  writeInt32(value: number): void {
    this.view.setInt32(this.#advance(4), value, true);
  }

  writeFloat32(value: number): void {
    this.view.setFloat32(this.#advance(4), value, true);
  }

  writeUint64(value: bigint): void {
    this.view.setBigUint64(this.#advance(8), value, true);
  }

  writeBytes(value: Uint8Array): void {
    this.bytes.set(value, this.#advance(value.length));
  }

  fill({ value, byteLength }: { value: number; byteLength: number }): void {
    const start = this.#advance(byteLength);
    // `Uint8Array.fill` would silently stop at the end, whereas `set` and the `DataView` setters
    // throw by themselves.
    if (this.offset > this.bytes.length) throw new RangeError('Fill runs past the buffer');
    this.bytes.fill(value, start, this.offset);
  }

  /**
   * Returns the full length without copying, however far the cursor came.
   */
  finish(): Uint8Array {
    return this.bytes;
  }

  #advance(byteLength: number): number {
    const start = this.offset;
    this.offset += byteLength;
    return start;
  }
}
