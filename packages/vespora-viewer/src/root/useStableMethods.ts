import { useInsertionEffect, useRef, useState } from 'react';

type Methods = Record<string, (...args: never[]) => unknown>;

/** Returns methods that never change but always run the code of the latest render. */
export function useStableMethods<Given extends Methods>(methods: Given): Given {
  const latest = useRef(methods);
  useInsertionEffect(() => {
    latest.current = methods;
  });
  const [stable] = useState(
    () =>
      Object.fromEntries(
        Object.keys(methods).map((name) => [
          name,
          (...args: never[]) => latest.current[name]?.(...args),
        ]),
      ) as Given,
  );
  return stable;
}
