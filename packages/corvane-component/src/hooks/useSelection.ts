import { useCallback, useState } from 'react';

/** Ids that a user has selected, in the order of selection. */
export function useSelection<Id>() {
  const [list, setList] = useState<readonly Id[]>([]);

  const add = useCallback((ids: readonly Id[]) => {
    setList((current) => [...new Set([...current, ...ids])]);
  }, []);
  const addOnce = useCallback((id: Id) => add([id]), [add]);
  const remove = useCallback((ids: readonly Id[]) => {
    const removed = new Set(ids);
    setList((current) => current.filter((id) => !removed.has(id)));
  }, []);
  const removeAll = useCallback(() => setList([]), []);
  const toggle = useCallback((id: Id) => {
    setList((current) =>
      current.includes(id) ? current.filter((other) => other !== id) : [...current, id],
    );
  }, []);

  return { list, add, addOnce, remove, removeAll, toggle };
}
