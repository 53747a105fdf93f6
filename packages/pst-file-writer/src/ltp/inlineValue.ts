/*
 * Turns property values into the bits that a PST file stores. Values of up to four bytes become
 * one unsigned number for the caller to write into a record or a table cell; a time becomes eight
 * bytes that the caller has to place. Numbers are checked against their range first, and one
 * outside it comes back as an error result instead of an exception.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { pstWriterError } from '../binary/pstWriterError.ts';
import type { PropertyRecord } from './property.ts';

/** The kinds of value that a record holds itself, in four bytes. */
export const PST_INLINE_PROPERTY_TYPE = [
  'null',
  'integer16',
  'integer32',
  'floating32',
  'errorCode',
  'boolean',
] as const;
export type InlineProperty = Extract<
  PropertyRecord,
  { type: (typeof PST_INLINE_PROPERTY_TYPE)[number] }
>;

const MAXIMUM_FINITE_FLOATING32 = 3.4028234663852886e38;
const MAXIMUM_PST_FILETIME = 0xffff_ffff_ffff_ffffn;

/** Encodes a short value as the number that its four bytes make; unused upper bytes are 0. */
export function encodeInlineValue(property: InlineProperty): EitherResult<number> {
  switch (property.type) {
    case 'null':
      return ok(0);
    case 'boolean':
      return ok(property.value ? 1 : 0);
    case 'integer16':
      // The mask turns a negative number into its two's complement in the lower two bytes: -32768
      // becomes 0x8000.
      return requireIntegerInRange(
        property.value,
        -0x8000,
        0x7fff,
        'PtypInteger16 value',
      ).applyOnOk((value) => value & 0xffff);
    case 'integer32':
      // The shift by 0 reads the same 32 bits as unsigned, so -1 becomes 0xffffffff; writeUInt32LE
      // would throw on a negative number.
      return requireIntegerInRange(
        property.value,
        -0x80000000,
        0x7fffffff,
        'PtypInteger32 value',
      ).applyOnOk((value) => value >>> 0);
    case 'errorCode':
      return requireIntegerInRange(property.value, 0, 0xffffffff, 'PtypErrorCode value');
    case 'floating32':
      return encodeFloating32(property.value);
  }
}

/** Returns a whole number if it lies within its bounds. */
export function requireIntegerInRange(
  value: number,
  minimum: number,
  maximum: number,
  label: string,
): EitherResult<number> {
  return Number.isInteger(value) && value >= minimum && value <= maximum
    ? ok(value)
    : outOfRange(label);
}

export function encodeTime(value: bigint): EitherResult<Uint8Array> {
  if (value < 0n || value > MAXIMUM_PST_FILETIME) return outOfRange('PtypTime value');
  const bytes = Buffer.allocUnsafe(8);
  bytes.writeBigUInt64LE(value);
  return ok(bytes);
}

function encodeFloating32(value: number): EitherResult<number> {
  // Written as a negation so that NaN, for which the comparison is false, is refused along with
  // the infinities.
  if (!(Math.abs(value) <= MAXIMUM_FINITE_FLOATING32)) return outOfRange('PtypFloating32 value');
  const bytes = Buffer.alloc(4);
  bytes.writeFloatLE(value);
  return ok(bytes.readUInt32LE());
}

function outOfRange(label: string) {
  return pstWriterError(
    'PST_WRITER_INVALID_PROPERTY_CONTEXT',
    `${label} is outside its protocol range`,
  );
}
