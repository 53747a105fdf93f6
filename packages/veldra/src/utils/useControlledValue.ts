import { useState } from 'react';

const ignore = () => undefined;

/** The given value, or one of the component's own, which alone can be set. */
export function useControlledValue<Value>(
  value: Value | undefined,
  defaultValue: Value,
): [value: Value, setValue: (value: Value) => void] {
  const [own, setOwn] = useState(value === undefined ? defaultValue : value);
  return value === undefined ? [own, setOwn] : [value, ignore];
}
