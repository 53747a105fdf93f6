export interface NavigationCollapseDrag {
  minExpandedWidth: number;
  collapseAt: number;
  collapsedWidth: number;
  /** For layouts that remove the collapsed column: collapsing ends the drag at once. */
  exitDragOnCollapse: boolean;
}

/**
 * Where the navigation column stands for a pointer position. The gap between `collapseAt` and
 * `minExpandedWidth` keeps a pointer near either one from flipping the column back and forth.
 */
export function resolveNavigationDragWidth({
  pointerWidth,
  isCollapsed,
  collapseDrag,
}: {
  /** The distance from the column's left edge to the resizer. */
  pointerWidth: number;
  isCollapsed: boolean;
  collapseDrag?: NavigationCollapseDrag;
}): { width: number; action: 'none' | 'collapse' | 'expand' } {
  const width = Math.round(pointerWidth);
  if (!collapseDrag) return { width, action: 'none' };
  const { minExpandedWidth, collapseAt, collapsedWidth } = collapseDrag;
  if (isCollapsed) {
    return width < minExpandedWidth
      ? { width: collapsedWidth, action: 'none' }
      : { width, action: 'expand' };
  }
  return width < collapseAt
    ? { width: collapsedWidth, action: 'collapse' }
    : { width: Math.max(width, minExpandedWidth), action: 'none' };
}
