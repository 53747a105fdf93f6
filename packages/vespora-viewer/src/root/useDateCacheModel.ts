import { useStableMethods } from 'corvane-component';
import { useState } from 'react';
import type { DateCache } from '../model/types.ts';
import type { SharedModelInputs, ViewModelHooks } from './rootTypes.ts';

type DateCacheModelHooks = ViewModelHooks<
  Pick<SharedModelInputs, 'props'>,
  { dateCache: DateCache },
  { init(): Promise<void> }
>;

/** Working days and holidays, loaded once. */
export const useDateCacheModel: DateCacheModelHooks = ({ props }) => {
  const [dateCache, setDateCache] = useState<DateCache>({});
  const viewMethod = useStableMethods({
    async init() {
      // The marks are a nicety: without them the days are simply unmarked.
      const marks = await props.injectApi.events.getDateCache?.().catch(() => undefined);
      if (marks) setDateCache(marks);
    },
  });
  return { viewData: { dateCache }, viewMethod };
};
