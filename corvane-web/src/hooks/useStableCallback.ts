import { useCallback } from 'react';
import { useLatest } from './useLatest.ts';

/**
 * A function of fixed identity that calls the latest `callback`: for props of memoised children, and for
 * the end of a command, which has to know what is open by then.
 */
export function useStableCallback<Args extends unknown[], Result>(
  callback: (...args: Args) => Result,
) {
  const latest = useLatest(callback);
  return useCallback((...args: Args) => latest.current(...args), []);
}
