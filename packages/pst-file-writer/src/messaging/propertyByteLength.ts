import type { PropertyRecord } from '../ltp/property.ts';

const MAXIMUM_INTEGER32 = 2 ** 31 - 1;
const FIXED_VALUE_BYTE_LENGTH = 8;

/** The size of an object as mail programs show it: the bytes of all its values. */
export function getPropertiesByteLength(properties: readonly PropertyRecord[]): number {
  return properties.reduce((sum, { type, value }) => {
    if (type === 'unicode') return sum + 2 * value.length;
    if (type !== 'binary') return sum + FIXED_VALUE_BYTE_LENGTH;
    return sum + ('byteLength' in value ? value.byteLength : 0);
  }, 0);
}

/** A size as a property can hold it. */
export function toSizeProperty(byteLength: number): number {
  return Math.min(byteLength, MAXIMUM_INTEGER32);
}
