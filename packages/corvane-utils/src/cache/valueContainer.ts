/**
 * Holds one value that can be replaced; it tells nobody of a change. This client uses `observable`.
 */
export function createValueContainer<T>(initialValue: T): {
  getValue: () => T;
  setValue: (next: T) => void;
} {
  let value = initialValue;
  return {
    getValue: () => value,
    setValue: (next) => {
      value = next;
    },
  };
}
