import { useEffect, useState } from 'react';

/**
 * Runs a memoised job that resolves its failures as values. `result` is undefined while it runs,
 * and is never that of an earlier job.
 */
export function useAsyncResult<Result>(job: (() => Promise<Result>) | undefined) {
  const [finished, setFinished] = useState<{ job: typeof job; result: Result }>();
  const current = finished?.job === job ? finished : undefined;
  const isPending = !current;

  useEffect(() => {
    if (!job || !isPending) return;
    let isCurrent = true;
    void job().then((result) => isCurrent && setFinished({ job, result }));
    return () => {
      isCurrent = false;
    };
  }, [job, isPending]);

  return { result: current?.result, reload: () => setFinished(undefined) };
}
