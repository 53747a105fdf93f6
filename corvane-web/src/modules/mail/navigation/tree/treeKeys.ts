/*
 * Turns a key press on the focused item into a command, without touching the DOM or any state. The
 * expanded part of the tree is flattened into screen order, and targets are picked relative to the
 * focused item. Undefined leaves the key to others, while a focus command without an id means that
 * there is nowhere to go.
 */
import { foldText } from 'corvane-spec';
import type { ProjectedTreeNode } from './expansionProjection.ts';

export type TreeKeyCommand =
  | { type: 'focus'; occurrenceId: string | undefined }
  | { type: 'expand' | 'collapse' | 'activate' | 'rename' | 'menu' };

/**
 * A collapsed node may still hold the children it showed last, so these are skipped here.
 */
const listVisible = (nodes: readonly ProjectedTreeNode[]): ProjectedTreeNode[] =>
  nodes.flatMap((one) => (one.isExpanded ? [one, ...listVisible(one.children)] : one));

const focus = (target: ProjectedTreeNode | undefined): TreeKeyCommand => ({
  type: 'focus',
  occurrenceId: target?.node.occurrenceId,
});

/** The keys of the ARIA tree pattern, plus F2 and the menu keys. */
export function resolveTreeKey(
  roots: readonly ProjectedTreeNode[],
  focusedId: string,
  { key, shiftKey }: Pick<KeyboardEvent, 'key' | 'shiftKey'>,
): TreeKeyCommand | undefined {
  const visible = listVisible(roots);
  const index = visible.findIndex(({ node }) => node.occurrenceId === focusedId);
  const focused = visible[index];
  // An id that is not visible gives index -1, which reads as undefined.
  if (!focused) return undefined;
  const { node, isExpanded, children } = focused;
  const isExpandable = node.children.length > 0;

  switch (key) {
    case 'ArrowDown':
      return focus(visible[index + 1]);
    case 'ArrowUp':
      // On the first row this reads index -1, so the focus does not wrap round.
      return focus(visible[index - 1]);
    case 'Home':
      return focus(visible[0]);
    case 'End':
      return focus(visible.at(-1));
    case 'ArrowRight':
      return isExpandable && !isExpanded ? { type: 'expand' } : focus(children[0]);
    case 'ArrowLeft':
      if (isExpandable && isExpanded) return { type: 'collapse' };
      return { type: 'focus', occurrenceId: node.parentOccurrenceId };
    case 'Enter':
    case ' ':
      return { type: 'activate' };
    case 'F2':
      return { type: 'rename' };
    case 'ContextMenu':
      return { type: 'menu' };
    case 'F10':
      return shiftKey ? { type: 'menu' } : undefined;
  }

  // Named keys such as Escape are longer than one character; what remains is a search by first
  // letter.
  if (key.length !== 1) return undefined;
  // The search starts below the focused row, wraps to the top and leaves out the row itself. With
  // A1, B, A2 and the focus on A1, the key A goes to A2, and pressed again it returns to A1.
  const following = [...visible.slice(index + 1), ...visible.slice(0, index)];
  return focus(following.find((one) => foldText(one.node.label).startsWith(foldText(key))));
}
