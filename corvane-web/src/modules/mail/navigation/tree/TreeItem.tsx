import { RightArrowSOutlinedIcon } from 'corvane-component';
import {
  type CSSProperties,
  memo,
  type ReactNode,
  useCallback,
  useDeferredValue,
  useState,
} from 'react';
import type { NavigationTreeNode } from '../model/treeNode.ts';
import { AnimatedTreeGroup } from './AnimatedTreeGroup.tsx';
import type { ProjectedTreeNode } from './expansionProjection.ts';

const IndentPx = 16;
const MaxIndentSteps = 8;

/** Beyond this many siblings, the rest render in the background. */
const EagerRowCount = 100;

export interface TreeRowState {
  node: NavigationTreeNode;
  isGroup: boolean;
  isExpanded: boolean;
  leadingControl: ReactNode;
  /** The pointer or the keyboard focus is on the row. */
  isRowContentActivated: boolean;
}

export interface RowRenderers {
  /** Returns one element, which is the row's content. */
  renderRow: (row: TreeRowState) => ReactNode;
  /** What a screen reader says after the label. */
  describeRow: (node: NavigationTreeNode, isExpanded: boolean) => string | undefined;
}

export interface TreeItemHost extends RowRenderers {
  register: (occurrenceId: string, item: HTMLElement, parentOccurrenceId?: string) => () => void;
  /** Whether the tree changes because the user has clicked or pressed a key in it. */
  isUserChange: () => boolean;
}

interface LevelProps {
  level: number;
  host: TreeItemHost;
}

const expandToggle = (
  <span data-expand-toggle aria-hidden>
    <RightArrowSOutlinedIcon size={12} />
  </span>
);

export const TreeItems = memo(function TreeItems({
  nodes,
  level,
  host,
}: LevelProps & { nodes: readonly ProjectedTreeNode[] }) {
  const isLong = nodes.length > EagerRowCount;
  const deferred = useDeferredValue(nodes, isLong ? nodes.slice(0, EagerRowCount) : undefined);
  return (isLong ? deferred : nodes).map((projected) => (
    <TreeItem key={projected.node.occurrenceId} projected={projected} level={level} host={host} />
  ));
});

const TreeItem = memo(function TreeItem({
  projected: { node, isExpanded, children },
  level,
  host,
}: LevelProps & { projected: ProjectedTreeNode }) {
  const { occurrenceId, parentOccurrenceId } = node;
  const [isHovered, setIsHovered] = useState(false);
  const [isFocused, setIsFocused] = useState(false);
  const register = useCallback(
    (item: HTMLDivElement) => host.register(occurrenceId, item, parentOccurrenceId),
    [host, occurrenceId, parentOccurrenceId],
  );
  const isGroup = node.kind === 'section';
  const isExpandable = isGroup || node.children.length > 0;
  const indent = Math.min(Math.max(level - 2, 0), MaxIndentSteps) * IndentPx;

  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the tree sets the tab index on registration.
    <div
      ref={register}
      role="treeitem"
      aria-label={node.label}
      aria-description={host.describeRow(node, isExpanded)}
      aria-level={level}
      aria-expanded={isExpandable ? isExpanded : undefined}
      data-occurrence-id={occurrenceId}
      onFocus={({ target, currentTarget }) =>
        target === currentTarget && setIsFocused(target.matches(':focus-visible'))
      }
      onBlur={({ currentTarget, relatedTarget }) => {
        if (!currentTarget.firstElementChild?.contains(relatedTarget)) setIsFocused(false);
      }}
    >
      <div
        data-navigation-row-wrapper="true"
        draggable={node.isDraggable}
        style={indent ? ({ '--indent': `${indent}px` } as CSSProperties) : undefined}
        // React reports no entering when the row above has gone and this one has moved under the pointer.
        onPointerOver={() => setIsHovered(true)}
        onPointerLeave={() => setIsHovered(false)}
      >
        {host.renderRow({
          node,
          isGroup,
          isExpanded,
          leadingControl: isExpandable ? expandToggle : null,
          isRowContentActivated: isHovered || isFocused,
        })}
      </div>
      {isExpandable && (
        <AnimatedTreeGroup expanded={isExpanded} isOpenedByUser={host.isUserChange}>
          <TreeItems nodes={children} level={level + 1} host={host} />
        </AnimatedTreeGroup>
      )}
    </div>
  );
});
