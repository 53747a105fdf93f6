/*
 * Combines the node tree and the set of expanded ids into the tree that is rendered, reusing
 * objects from the last result. One function handles a list and the other a single node; they call
 * each other down the expanded branches, passing along the matching part of the previous result.
 * The hook supplies the last committed result as the starting point.
 */
import { useLayoutEffect, useMemo, useRef } from 'react';
import type { NavigationTreeNode } from '../model/treeNode.ts';

export interface ProjectedTreeNode {
  node: NavigationTreeNode;
  isExpanded: boolean;
  /** While collapsed, those it showed last. */
  children: readonly ProjectedTreeNode[];
}

export function projectNavigationTreeExpansionNode(
  node: NavigationTreeNode,
  expandedKeys: ReadonlySet<string>,
  previous?: ProjectedTreeNode,
): ProjectedTreeNode {
  const isExpanded = expandedKeys.has(node.occurrenceId);
  // A branch that was never expanded gets an empty list, even when its node has children.
  const children = isExpanded
    ? projectNavigationTreeExpansion(node.children, expandedKeys, previous?.children)
    : (previous?.children ?? []);
  const isUnchanged =
    previous?.node === node && previous.isExpanded === isExpanded && previous.children === children;
  return isUnchanged ? previous : { node, isExpanded, children };
}

/** Shares every unchanged branch with `previous`, and returns `previous` if nothing changed. */
export function projectNavigationTreeExpansion(
  nodes: readonly NavigationTreeNode[],
  expandedKeys: ReadonlySet<string>,
  previous: readonly ProjectedTreeNode[] = [],
): readonly ProjectedTreeNode[] {
  let previousById: Map<string, ProjectedTreeNode> | undefined;
  const projected = nodes.map((node, index) => {
    let before = previous[index];
    // The same position is tried first. When [a, b, c] becomes [b, c], index 0 holds a instead of
    // b, so the map is built once and finds b by id.
    if (before?.node.occurrenceId !== node.occurrenceId) {
      previousById ??= new Map(previous.map((one) => [one.node.occurrenceId, one]));
      before = previousById.get(node.occurrenceId);
    }
    return projectNavigationTreeExpansionNode(node, expandedKeys, before);
  });
  // The length counts too: when [a, b] becomes [a], every remaining entry still matches.
  const isUnchanged =
    projected.length === previous.length && projected.every((one, i) => one === previous[i]);
  return isUnchanged ? previous : projected;
}

export function useNavigationTreeExpansionProjection(
  roots: readonly NavigationTreeNode[],
  expandedKeys: ReadonlySet<string>,
) {
  const rendered = useRef<readonly ProjectedTreeNode[]>([]);
  const projection = useMemo(
    () => projectNavigationTreeExpansion(roots, expandedKeys, rendered.current),
    [roots, expandedKeys],
  );
  // Written on commit, so a render that React discards never becomes the base for the next.
  useLayoutEffect(() => {
    rendered.current = projection;
  }, [projection]);
  return projection;
}
