import { getStoredByteLength } from '../binary/pageBuffer.ts';
import type { PropertyRecord } from '../ltp/property.ts';

const MAXIMUM_INTEGER32 = 2 ** 31 - 1;
const FIXED_VALUE_BYTE_LENGTH = 8;

/** The size of an object as mail programs show it: the bytes of all its values. */
export function getPropertiesByteLength(properties: readonly PropertyRecord[]): number {
  return properties.reduce((sum, { type, value }) => {
    const isStoredApart = type === 'unicode' || type === 'binary';
    return sum + (isStoredApart ? getStoredByteLength(value) : FIXED_VALUE_BYTE_LENGTH);
  }, 0);
}

/** A size as a property can hold it. */
export function toSizeProperty(byteLength: number): number {
  return Math.min(byteLength, MAXIMUM_INTEGER32);
}
