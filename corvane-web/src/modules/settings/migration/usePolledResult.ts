import { useEffect, useState } from 'react';

/**
 * Calls `load` now, and again `intervalMs` after each response for as long as `shouldRepeat` says.
 * Pass stable functions: new ones start over.
 */
export function usePolledResult<Result>(
  load: () => Promise<Result>,
  shouldRepeat: (result: Result) => boolean,
  intervalMs: number,
): Result | undefined {
  const [result, setResult] = useState<Result>();
  useEffect(() => {
    let isCurrent = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    async function poll() {
      const next = await load();
      if (!isCurrent) return;
      setResult(next);
      if (shouldRepeat(next)) timer = setTimeout(poll, intervalMs);
    }
    void poll();
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [load, shouldRepeat, intervalMs]);
  return result;
}
