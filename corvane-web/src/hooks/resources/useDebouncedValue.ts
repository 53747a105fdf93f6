import { useEffect, useRef, useState } from 'react';

/**
 * The value as it was when it last stayed the same for `delayMs`. With `leading`, the first change
 * after such a pause counts at once.
 */
export function useDebouncedValue<Value>(
  value: Value,
  delayMs: number,
  { leading = false } = {},
): Value {
  const [settled, setSettled] = useState(value);
  const atPause = useRef<{ value: Value } | undefined>({ value });
  useEffect(() => {
    if (leading && atPause.current && atPause.current.value !== value) {
      atPause.current = undefined;
      setSettled(() => value);
    }
    const timer = setTimeout(() => {
      atPause.current = { value };
      setSettled(() => value);
    }, delayMs);
    return () => clearTimeout(timer);
  }, [value, delayMs, leading]);
  return settled;
}
