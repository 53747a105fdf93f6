import { type EitherResult, ok } from 'corvane-err-utils';
import { pstWriterError } from '../binary/pstWriterError.ts';
import { MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH } from './heapOnNode.ts';

/** A text counts with its terminating NUL, two bytes for each code unit. */
export const MAXIMUM_STRING_LENGTH = MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH / 2 - 1;

/** Refuses half of a surrogate pair, and a NUL in a string that a NUL terminates. */
export function validateStringCharacters(
  value: string,
  nulTerminated: boolean,
): EitherResult<undefined> {
  const nulPosition = nulTerminated ? value.indexOf('\0') : -1;
  if (!(nulPosition < 0 ? value : value.slice(0, nulPosition)).isWellFormed()) {
    const kind = nulTerminated ? 'PtypString' : 'UTF-8 source';
    return invalid(`${kind} value must contain well-formed UTF-16`);
  }
  return nulPosition < 0 ? ok() : invalid('PtypString value must not contain an embedded NUL');
}

/** Tests whether a text can be stored as it is: no NUL, no half of a pair, and not too long. */
export function validatePstUnicodeStringEncoding(
  value: string,
  maximumByteLength = MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH,
): EitherResult<undefined> {
  const checked = validateStringCharacters(value, true);
  if (checked.isErr()) return checked;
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
