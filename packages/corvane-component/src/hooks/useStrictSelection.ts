import { useCallback, useMemo } from 'react';
import { useSelection } from './useSelection.ts';

export type SelectAllStatus = 'empty' | 'part' | 'selectAll';

/** A selection of which only the ids among the candidates count. */
export function useStrictSelection<Id>({ candidateItems }: { candidateItems: readonly Id[] }) {
  const { list: selected, ...selection } = useSelection<Id>();
  const { add, removeAll } = selection;

  const list = useMemo(() => {
    const candidates = new Set(candidateItems);
    return selected.filter((id) => candidates.has(id));
  }, [selected, candidateItems]);

  const selectAllStatus = getSelectAllStatus(list.length, candidateItems.length);

  const toggleSelectAll = useCallback(() => {
    if (selectAllStatus === 'selectAll') removeAll();
    else add(candidateItems);
  }, [selectAllStatus, candidateItems, add, removeAll]);

  return { ...selection, list, selectAllStatus, toggleSelectAll };
}

function getSelectAllStatus(selected: number, candidates: number): SelectAllStatus {
  if (selected === 0) return 'empty';
  return selected === candidates ? 'selectAll' : 'part';
}
