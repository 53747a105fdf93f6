import { type ReactNode, useEffect, useState } from 'react';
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
      // They begin with a field, in which the user types as soon as they have clicked.
      await Promise.allSettled([
        import('../navigation/commands/NameDialog.tsx'),
        import('../navigation/tags/SmartTagSelect.tsx'),
        import('../shared/folderSelect/MailFolderSelect.tsx'),
        import('../shared/tagSelect/MailTagSelectV2.tsx'),
      ]);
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
