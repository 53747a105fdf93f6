import { useObservable } from 'corvane-component';
import { ok } from 'corvane-err-utils';
import { observable } from 'corvane-utils';
import { useFeatureSet } from './FeatureSetProvider.tsx';
import type { PstMailboxList } from './pstMailboxes.ts';

const noMailboxes = observable<PstMailboxList>(ok([]));

/** All imported mailboxes, including running and failed imports. */
export function usePstMailboxList(): PstMailboxList {
  return useObservable(useFeatureSet().pstMailboxes?.imported.mailboxes ?? noMailboxes);
}
