import type { NavItemIdentity } from 'corvane-core-sdk';
import { useCallback, useEffect, useMemo, useState } from 'react';
import { resolveNavigationSelection } from '../model/resolveNavigationSelection.ts';
import {
  createOccurrenceId,
  getAncestorIds,
  type NavigationTreeModel,
  treeSections,
} from '../model/treeNode.ts';
import type { ExpansionSlot } from './restoreCache.ts';
import type { TreeSelection } from './selectionProjection.ts';

/** Like `useState` for a set of occurrence ids that outlives the tree. */
function useKeptIds(slot: ExpansionSlot, key: string, getInitial: () => ReadonlySet<string>) {
  const [ids, setIds] = useState(() => slot.read(key) ?? getInitial());
  useEffect(() => slot.write(key, ids), [slot, key, ids]);
  return [ids, setIds] as const;
}

/**
 * What one tree has expanded and selected. The namespace keeps an account and an imported mailbox
 * with equal ids apart.
 */
export function useTreeState(
  model: NavigationTreeModel,
  target: Partial<NavItemIdentity>,
  { slot, keyNamespace }: { slot: ExpansionSlot; keyNamespace: 'account' | 'pst' },
) {
  const { type, id } = target;
  const [expandedKeys, setExpandedKeys] = useKeptIds(
    slot,
    keyNamespace,
    () => new Set(treeSections.map((section) => createOccurrenceId(section))),
  );
  const [revealedIds, setRevealedIds] = useKeptIds(
    slot,
    `${keyNamespace}-revealed`,
    () => new Set(),
  );
  const [activatedId, setActivatedId] = useState<string>();

  const setExpanded = useCallback(
    (occurrenceId: string, isExpanded: boolean) =>
      setExpandedKeys((keys) => {
        if (keys.has(occurrenceId) === isExpanded) return keys;
        const next = new Set(keys);
        if (!next.delete(occurrenceId)) next.add(occurrenceId);
        return next;
      }),
    [setExpandedKeys],
  );

  const resolved = useMemo(
    () => resolveNavigationSelection(model, type && id !== undefined ? { type, id } : undefined),
    [model, type, id],
  );
  const current = [...resolved.currentOccurrenceIds];
  const shown = current.filter((one) =>
    getAncestorIds(model, one).every((ancestorId) => expandedKeys.has(ancestorId)),
  );
  // Of two rows for the same target, the one that was clicked; at first, the favourite.
  const highlightedOccurrenceId =
    shown.find((one) => one === activatedId) ?? shown.at(-1) ?? current.at(-1);
  const selection = useMemo<TreeSelection>(
    () => ({ ...resolved, highlightedOccurrenceId }),
    [resolved, highlightedOccurrenceId],
  );

  // A target that was chosen elsewhere may be deep inside the tree. Once it has been shown, the
  // user may fold it away.
  if (highlightedOccurrenceId && !revealedIds.has(highlightedOccurrenceId)) {
    setRevealedIds(resolved.currentOccurrenceIds);
    if (shown.length === 0) {
      for (const ancestorId of getAncestorIds(model, highlightedOccurrenceId)) {
        setExpanded(ancestorId, true);
      }
    }
  }

  return { expandedKeys, setExpanded, selection, setActivatedId };
}
