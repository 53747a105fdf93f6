import type { NavItemIdentity } from 'corvane-core-sdk';
import { createOccurrenceId, type NavigationTreeModel } from './treeNode.ts';

export interface NavigationSelection {
  /** Every appearance of the current target. */
  currentOccurrenceIds: ReadonlySet<string>;
  selectedOccurrenceId?: string;
}

export function resolveNavigationSelection(
  { nodesByOccurrenceId }: NavigationTreeModel,
  target: NavItemIdentity | undefined,
): NavigationSelection {
  if (!target) return { currentOccurrenceIds: new Set() };
  const found = (['folder', 'tag', 'pop', 'favorite'] as const)
    .map((section) => createOccurrenceId(section, target))
    .filter((occurrenceId) => nodesByOccurrenceId.has(occurrenceId));
  return { currentOccurrenceIds: new Set(found), selectedOccurrenceId: found[0] };
}
