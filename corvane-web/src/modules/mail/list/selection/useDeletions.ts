import { useEffect, useReducer, useRef } from 'react';

/**
 * Serves presses of the Delete key one at a time, so that each deletes the mail that the one before it
 * moved on to.
 */
export function useDeletions(
  pendingCount: number,
  deleteTarget: () => Promise<boolean>,
  onEnd: (isSuccess: boolean) => void,
): void {
  const [endedCount, countEnd] = useReducer((count: number) => count + 1, 0);
  const startedCount = useRef(0);
  useEffect(() => {
    // React may run this for a rendering from before the last end, which would serve its press again.
    if (pendingCount === 0 || startedCount.current > endedCount) return;
    startedCount.current += 1;
    void deleteTarget().then((isSuccess) => {
      countEnd();
      onEnd(isSuccess);
    });
  });
}
