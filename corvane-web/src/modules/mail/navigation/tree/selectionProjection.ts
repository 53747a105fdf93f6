/*
 * Marks the current, selected and highlighted items through attributes on their elements, without
 * rendering rows. A layout effect updates the items that a new selection affects, and the returned
 * function gives an item that mounts later the same marks. Both read the selection from one ref.
 */
import { useCallback, useLayoutEffect, useRef } from 'react';
import type { NavigationSelection } from '../model/resolveNavigationSelection.ts';
import { getItemRow, setMark } from './treeDom.ts';

export interface TreeSelection extends NavigationSelection {
  /** The one of the current rows that is shown filled. */
  highlightedOccurrenceId?: string;
}

export function syncItemSelection(item: HTMLElement, isCurrent: boolean, isSelected: boolean) {
  setMark(item, 'data-current', isCurrent);
  setMark(getItemRow(item), 'data-current', isCurrent);
  setMark(item, 'aria-current', isSelected && 'page');
  setMark(item, 'aria-selected', isSelected);
}

/** Writes the selection into the affected items only. Returns the function for new items. */
export function useNavigationTreeSelectionProjection(
  selection: TreeSelection,
  itemsByOccurrenceId: ReadonlyMap<string, HTMLElement>,
) {
  const applied = useRef(selection);
  // Reading the ref keeps this function's identity stable, so a new selection does not make the
  // items register again.
  const applyToItem = useCallback((occurrenceId: string, item: HTMLElement) => {
    const { currentOccurrenceIds, selectedOccurrenceId, highlightedOccurrenceId } = applied.current;
    const isCurrent = currentOccurrenceIds.has(occurrenceId);
    syncItemSelection(item, isCurrent, occurrenceId === selectedOccurrenceId);
    setMark(getItemRow(item), 'data-highlighted', occurrenceId === highlightedOccurrenceId);
  }, []);

  useLayoutEffect(() => {
    // The old ids are collected before the ref is overwritten. From {a, b} to {b, c}, a loses its
    // marks, b is rewritten and c gains them. A selected or highlighted id is reached only if it
    // is among the current ones.
    const affected = [...applied.current.currentOccurrenceIds, ...selection.currentOccurrenceIds];
    applied.current = selection;
    for (const occurrenceId of new Set(affected)) {
      const item = itemsByOccurrenceId.get(occurrenceId);
      if (item) applyToItem(occurrenceId, item);
    }
  }, [selection, itemsByOccurrenceId, applyToItem]);

  return applyToItem;
}
