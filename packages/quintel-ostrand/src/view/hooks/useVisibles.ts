/*
 * Gives React the controller's list of visible keys, together with how it differs from the list
 * before. Each list that the subscription reports is compared with the one kept in a ref, which
 * the new one then replaces.
 */
import { useEffect, useRef, useState } from 'react';
import type { EngineController } from '../../engine/index.ts';

export interface ArrayDiff {
  inserted: readonly string[];
  deleted: readonly string[];
  remained: readonly string[];
}

export function diffArray(previous: readonly string[], next: readonly string[]): ArrayDiff {
  const before = new Set(previous);
  const after = new Set(next);
  return {
    inserted: next.filter((key) => !before.has(key)),
    deleted: previous.filter((key) => !after.has(key)),
    remained: previous.filter((key) => after.has(key)),
  };
}

/** The keys of the top-level blocks in sight, and what their last change was. */
export function useVisibles(
  controller: EngineController,
): ArrayDiff & { visibles: readonly string[] } {
  const [result, setResult] = useState(() => ({
    visibles: controller.visibles,
    ...diffArray([], []),
  }));
  // Starts empty, so the first list reported counts as inserted in full, even where the state
  // already showed it.
  const previous = useRef<readonly string[]>([]);
  useEffect(
    () =>
      controller.subscribe(
        ({ visibles$ }) => visibles$,
        (visibles) => {
          setResult({ visibles, ...diffArray(previous.current, visibles) });
          previous.current = visibles;
        },
      ),
    [controller],
  );
  return result;
}
