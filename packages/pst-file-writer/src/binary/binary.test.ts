/*
 * Checks the checksum, the little-endian writer and the wrapping of thrown values against fixed
 * results, each without a file or sink.
 */
import { describe, expect, it } from 'vitest';
import { computePstCrc32 } from './computePstCrc32.ts';
import { LittleEndianBufferWriter } from './littleEndianBufferWriter.ts';
import { toPSTFileWriterCause } from './pstWriterError.ts';

describe('computePstCrc32', () => {
  // The register starts at 0, so zero bytes leave it there: five of them give 0, as no bytes do.
  it.each([
    ['', 0],
    ['\0\0\0\0\0', 0],
    ['abc', 0xca6598d0],
    ['123456789', 0x2dfd2d88],
  ])('of %j', (text, crc) => {
    expect(computePstCrc32(Buffer.from(text))).toBe(crc);
  });

  it('reads a view at an odd place of a larger buffer', () => {
    expect(computePstCrc32(Buffer.from('xabcx').subarray(1, 4))).toBe(0xca6598d0);
  });
});

it('LittleEndianBufferWriter writes each kind at its cursor and never past its end', () => {
  const writer = new LittleEndianBufferWriter(33);
  writer.writeUint8(0xfe);
  writer.writeUint16(0x0102);
  writer.writeInt16(-2);
  writer.writeUint32(0x80000001);
  writer.writeInt32(-2);
  writer.writeFloat32(1);
  writer.writeUint64(2n ** 64n - 2n);
  writer.writeBytes(Uint8Array.of(7, 8));
  writer.fill({ value: 9, byteLength: 3 });
  expect(Buffer.from(writer.finish()).toString('hex')).toBe(
    'fe0201feff01000080feffffff0000803ffeffffffffffffff0708090909000000',
  );
  // The writes above take 30 of the 33 bytes, which leaves three zeros at the end and no room for
  // a four-byte number.
  expect(() => writer.writeUint32(1)).toThrow(RangeError);
});

it('toPSTFileWriterCause keeps errors and wraps everything else', () => {
  const kept = [new TypeError('no'), { code: 'A', reason: 'b' }, { message: 'm' }];
  for (const cause of kept) expect(toPSTFileWriterCause(cause)).toBe(cause);
  // The last record has a numeric code and no message, so it is wrapped like a plain value.
  for (const cause of ['text', null, undefined, { code: 5, reason: 'b' }]) {
    const wrapped = toPSTFileWriterCause(cause);
    expect(wrapped).toMatchObject({ message: 'non-Error value thrown' });
    expect(wrapped).toHaveProperty('cause', cause);
  }
});
