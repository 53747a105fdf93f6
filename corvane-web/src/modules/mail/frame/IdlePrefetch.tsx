import { type ReactNode, useEffect, useState } from 'react';
import { preloadDialogs } from '#web/utils/lazyDialog.ts';
import { loadHoverToolbar } from '../list/rows/useRow.tsx';
import { preloadReadingPane } from './Detail.tsx';

/** Leaves the start of the window to the list. */
const prefetchDelayMs = 500;

/** Gets the reading pane and the rows' toolbar ready before the user first needs them. */
export function IdlePrefetch() {
  const [warmUp, setWarmUp] = useState<ReactNode>();
  useEffect(() => {
    async function prefetch() {
      // What fails to load here is requested again, and reported, when it is needed.
      const [reading] = await Promise.allSettled([preloadReadingPane(), loadHoverToolbar()]);
      if (reading.status === 'fulfilled') setWarmUp(<reading.value.WarmUpPane />);
      await preloadDialogs();
    }
    let idleCallback = 0;
    const timer = setTimeout(() => {
      idleCallback = requestIdleCallback(prefetch);
    }, prefetchDelayMs);
    return () => {
      clearTimeout(timer);
      cancelIdleCallback(idleCallback);
    };
  }, []);
  return warmUp;
}
