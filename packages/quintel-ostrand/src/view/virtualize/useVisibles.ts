/*
 * Follows the controller's visible block keys and keeps the latest list in React state, together
 * with its difference from the list before. The subscription feeds each new list through diffArray
 * and is dropped when the controller changes or the component unmounts.
 */
import { useEffect, useState } from 'react';
import type { EngineController } from '../../engine/index.ts';

export interface VisibilityDiff {
  inserted: readonly string[];
  deleted: readonly string[];
  remained: readonly string[];
}

/**
 * The inserted keys keep the order of next; the other two lists keep that of previous.
 */
export function diffArray(previous: readonly string[], next: readonly string[]): VisibilityDiff {
  const [before, after] = [new Set(previous), new Set(next)];
  return {
    inserted: next.filter((key) => !before.has(key)),
    deleted: previous.filter((key) => !after.has(key)),
    remained: previous.filter((key) => after.has(key)),
  };
}

/** The keys of the blocks in sight, and what the last change of them was. */
export function useVisibles(
  controller: EngineController,
): VisibilityDiff & { visibles: readonly string[] } {
  const [state, setState] = useState(() => ({
    visibles: controller.visibles,
    ...diffArray([], []),
  }));
  useEffect(() => {
    // Starting empty makes the first list reported count as wholly inserted.
    let previous: readonly string[] = [];
    return controller.subscribe(
      ({ visibles$ }) => visibles$,
      (visibles) => {
        setState({ visibles, ...diffArray(previous, visibles) });
        previous = visibles;
      },
    );
  }, [controller]);
  return state;
}
