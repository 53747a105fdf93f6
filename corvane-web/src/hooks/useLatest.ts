import { type RefObject, useLayoutEffect, useRef } from 'react';

/** Holds the value of the latest render, for what runs later, such as the end of a command. */
export function useLatest<Value>(value: Value): RefObject<Value> {
  const latest = useRef(value);
  useLayoutEffect(() => {
    latest.current = value;
  });
  return latest;
}
