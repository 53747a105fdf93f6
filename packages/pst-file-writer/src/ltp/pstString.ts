import { type EitherResult, ok } from 'corvane-err-utils';
import { pstWriterError } from '../binary/pstWriterError.ts';
import { MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH } from './heapOnNode.ts';

/** A text counts with its terminating NUL, two bytes for each code unit. */
export const MAXIMUM_STRING_LENGTH = MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH / 2 - 1;

const NUL_OR_LONE_SURROGATE =
  /\0|[\uD800-\uDBFF](?![\uDC00-\uDFFF])|(?<![\uD800-\uDBFF])[\uDC00-\uDFFF]/;

/** Tests whether a text can be stored as it is: no NUL, no half of a pair, and not too long. */
export function validatePstUnicodeStringEncoding(
  value: string,
  maximumByteLength = MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH,
): EitherResult<undefined> {
  const [fault] = NUL_OR_LONE_SURROGATE.exec(value) ?? [];
  if (fault === '\0') return invalid('PtypString value must not contain an embedded NUL');
  if (fault !== undefined) return invalid('PtypString value must contain well-formed UTF-16');
  if ((value.length + 1) * 2 > maximumByteLength) {
    return invalid(`PtypString value exceeds one ${maximumByteLength}-byte HN allocation`);
  }
  return ok();
}

/** Makes a text storable: without NULs, and with U+FFFD for each half of a broken pair. */
export function toStorableText(value: string): string {
  // Looking first spares almost every text the slower replacement.
  return (value.includes('\0') ? value.replaceAll('\0', '') : value).toWellFormed();
}

/** Makes a name or another line of text storable, cut to the length that a list can hold. */
export function toStorableLine(value: string, maximumLength = MAXIMUM_STRING_LENGTH): string {
  const text = toStorableText(value);
  if (text.length <= maximumLength) return text;
  const cut = text.slice(0, maximumLength);
  return cut.isWellFormed() ? cut : cut.slice(0, -1);
}

function invalid(reason: string) {
  return pstWriterError('PST_WRITER_INVALID_PROPERTY_CONTEXT', reason);
}
