import { useEffect, useEffectEvent, useState } from 'react';
import type { RegularList } from './data/useRegularList.ts';

const ResetNewMailScrollThreshold = 10;

/** Counts new mail only while the user can't see it arrive at the top of the list. */
export function useNewMailBar(list: RegularList, listKey: string, holdsStillAtTop: boolean) {
  const [scrolledListKey, setScrolledListKey] = useState<string>();
  const isOnFirstPage = (list.pageControl?.currentPageNumber ?? 1) === 1;
  const seesNewMail = scrolledListKey !== listKey && isOnFirstPage;
  const { newMailCount } = list;

  const clear = useEffectEvent(list.clearNewMailCount);
  useEffect(() => {
    if (seesNewMail && !holdsStillAtTop && newMailCount > 0) clear();
  }, [seesNewMail, holdsStillAtTop, newMailCount]);

  return {
    count: seesNewMail ? 0 : newMailCount,
    onScroll(top: number) {
      const isAtTop = top <= ResetNewMailScrollThreshold;
      setScrolledListKey(isAtTop ? undefined : listKey);
      if (isAtTop && isOnFirstPage) list.clearNewMailCount();
    },
  };
}
