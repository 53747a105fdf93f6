import { CorVaneMenuDivider } from 'corvane-component';
import type { ReactElement, ReactNode } from 'react';

/** Flattens groups, with a separator before each non-empty one but the first. */
export function insertBetweenGroups<Item>(
  groups: readonly (readonly Item[])[],
  createSeparator: (position: number) => Item,
): Item[] {
  return groups
    .filter((group) => group.length > 0)
    .flatMap((group, index) => (index === 0 ? group : [createSeparator(index - 1), ...group]));
}

/** Joins the non-empty sections of a menu with dividers. */
export function composeMenuSections<Entry extends ReactNode>(
  ...sections: (readonly Entry[])[]
): (Entry | ReactElement)[] {
  return insertBetweenGroups<Entry | ReactElement>(sections, (position) => (
    <CorVaneMenuDivider key={`divider-${position}`} />
  ));
}
