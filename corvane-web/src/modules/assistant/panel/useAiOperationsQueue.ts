import { useCallback, useState } from 'react';
import type { AiOperation } from './types.ts';

interface Queue {
  all: readonly AiOperation[];
  currentIndex: number;
}

const emptyQueue: Queue = { all: [], currentIndex: 0 };

/** All requests of a panel. Earlier answers stay, and a new request is shown at once. */
export function useAiOperationsQueue() {
  const [{ all, currentIndex }, setQueue] = useState(emptyQueue);
  const add = useCallback((operation: AiOperation) => {
    setQueue((queue) => ({
      all: [...queue.all, operation],
      currentIndex: queue.all.length,
    }));
  }, []);
  const clear = useCallback(() => setQueue(emptyQueue), []);
  const moveBy = (step: 1 | -1) => () =>
    setQueue((queue) => {
      const next = queue.currentIndex + step;
      return queue.all[next] ? { ...queue, currentIndex: next } : queue;
    });
  return {
    add,
    clear,
    all,
    currentIndex,
    total: all.length,
    current: all[currentIndex],
    next: currentIndex < all.length - 1 ? moveBy(1) : undefined,
    prev: currentIndex > 0 ? moveBy(-1) : undefined,
  };
}
