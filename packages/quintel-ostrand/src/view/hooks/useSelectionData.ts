import { type DependencyList, useEffect } from 'react';
import type { SelectionData } from '../../engine/index.ts';
import type { EventSubject, Selection } from '../../model/index.ts';

/** The selection as a single node sees it. */
export interface NodeSelectionData {
  range: Selection;
  /** Null when nobody asked about a node. */
  isSelected: boolean | null;
  isHideSelection: unknown;
}

type Callback = (data: NodeSelectionData) => void;

function useSubscription(
  selectionData$: EventSubject<SelectionData>,
  key: string | null,
  callback: Callback,
  dependencies: DependencyList,
  isDeferred: boolean,
): void {
  useEffect(() => {
    let isOn = true;
    const subscription = selectionData$.subscribe(({ range, blocksKeys, isHideSelection }) => {
      const isSelected = key === null ? null : blocksKeys.has(key);
      const deliver = () => {
        if (isOn) callback({ range, isSelected, isHideSelection });
      };
      if (isDeferred) requestAnimationFrame(deliver);
      else deliver();
    });
    return () => {
      isOn = false;
      subscription.unsubscribe();
    };
  }, [selectionData$, key, callback, isDeferred, ...dependencies]);
}

/** Calls back whenever the selection changes, also while selecting is held. */
export function useSelectionData(
  selectionData$: EventSubject<SelectionData>,
  key: string | null,
  callback: Callback,
  dependencies: DependencyList = [],
): void {
  useSubscription(selectionData$, key, callback, dependencies, false);
}

/** The same, but in the next frame, so that the selection itself is painted first. */
export function useSelectionDataAtTheStartOfNextFrame(
  selectionData$: EventSubject<SelectionData>,
  key: string | null,
  callback: Callback,
  dependencies: DependencyList = [],
): void {
  useSubscription(selectionData$, key, callback, dependencies, true);
}
