import { useInsertionEffect, useRef, useState } from 'react';

type Method = (...args: never[]) => unknown;

/** Returns methods that never change but always run the code of the latest render. */
export function useStableMethods<Given extends Record<keyof Given, Method>>(methods: Given): Given {
  const latest = useRef(methods);
  useInsertionEffect(() => {
    latest.current = methods;
  });
  const [stable] = useState(() => {
    const names = Object.keys(methods) as (keyof Given)[];
    const entries = names.map((name) => [
      name,
      (...args: never[]) => latest.current[name](...args),
    ]);
    return Object.fromEntries(entries) as Given;
  });
  return stable;
}
