/*
 * Adjusts selections so that their ends lie where the editor allows them. One path widens a range
 * between containers: it finds the selectable block around each end and, where the range crosses
 * into it, replaces that end by an edge of the whole block. The other path starts in userSelect,
 * which moves each chosen point off inline edges, then moves the ends of an expanded range out of
 * void inlines, and applies the result as one operation. Both read the document from the
 * controller's current value, and a correction that finds no target keeps the given point.
 */
import type { EditorController } from './EditorController.ts';
import { type Element, Inline } from './Element.ts';
import { asks, isSelectableBlock } from './nodeEdges.ts';
import { type NodePath, Path } from './Path.ts';
import { type AnyPoint, EdgePoint, TextPoint } from './Point.ts';
import { getOffsetIn } from './pointNavigation.ts';
import type { Selection } from './Selection.ts';

/** The closest container, selected as a whole, around the node of a point. */
export function getClosestSelectableParentBlock(
  point: AnyPoint,
  controller: EditorController,
): Element | null {
  const { document } = controller.value;
  const parent = document.getParent(point.key);
  return parent ? document.getClosestSelectableBlock(parent.key, controller) : null;
}

/** Whether a range from one container into another leaves the first one's level. */
export function isOverBlocks(from: NodePath | null | undefined, to: NodePath): boolean {
  // Without a container at the other end, entering this one always counts as crossing.
  if (!from) return true;
  if (Path.isEqual(from, to)) return false;
  // The test is not symmetrical: from [0] to [0, 1] is true, while from [0, 1] to [0] is false. So
  // of two nested containers only the inner one is taken whole.
  return Path.isAncestor(from, to) || Path.isSibling(from, to);
}

/** An end that lies in another container than the rest of the range takes that container whole. */
export function adjustSelectionWithContainer(
  selection: Selection,
  controller: EditorController,
): Selection {
  const { document } = controller.value;
  const { anchor, focus } = selection;
  const common = document.getCommonAncestor(anchor.key, focus.key);
  const anchorBlock = getClosestSelectableParentBlock(anchor, controller);
  const focusBlock = getClosestSelectableParentBlock(focus, controller);
  if (!common) return selection;
  const pathOf = (block: Element | null) => block && document.getPath(block.key);
  const crosses = (from: Element | null, to: Element) => {
    const path = pathOf(to);
    // A block without a path cannot be compared, so its end stays as it is.
    return path !== null && isOverBlocks(pathOf(from), path);
  };
  const widen = (block: Element, edge: 'before' | 'after') => {
    // Prefers the outermost selectable block found from the common ancestor, so that nested
    // containers are taken together, and falls back to the block itself.
    const outermost = common.getFurthsest(block.key, (node) => isSelectableBlock(node, controller));
    return new EdgePoint({ key: (outermost ?? block).key, edge });
  };
  let adjusted = selection;
  // A container that is itself the common ancestor holds both ends, so it is not widened; its edge
  // would lie outside the content the user selected.
  if (focusBlock && focusBlock !== common && crosses(anchorBlock, focusBlock)) {
    // In a forward range the focus comes last, so it needs the far edge, 'after', to include the
    // block. In a backward range it comes first and needs 'before'.
    const edge = selection.isForward(document) ? 'after' : 'before';
    adjusted = adjusted.set('focus', widen(focusBlock, edge));
  }
  if (anchorBlock && anchorBlock !== common && crosses(focusBlock, anchorBlock)) {
    // The edges mirror those of the focus. The direction is read from the adjusted selection,
    // since the focus may have moved by now.
    const edge = adjusted.isForward(document) ? 'before' : 'after';
    adjusted = adjusted.set('anchor', widen(anchorBlock, edge));
  }
  return adjusted;
}

/**
 * Returns the nearest place in the neighbouring text: the end of the previous one, such as offset
 * 2 in "ab", or offset 0 of the next. It is undefined when there is no such text, and callers then
 * keep their point.
 */
export function getSiblingTextPoint(
  controller: EditorController,
  key: string,
  isPrev: boolean,
): TextPoint | undefined {
  const { document } = controller.value;
  const text = isPrev ? document.getPreviousText(key) : document.getNextText(key);
  return text && new TextPoint({ key: text.key, offset: isPrev ? text.text.length : 0 });
}

/** A caret at a link's inner edge moves out of it; beside an inline that wants it, it moves in. */
export function correctPointAtInlineEdge(controller: EditorController, point: AnyPoint): AnyPoint {
  // Edge points have no offset to correct, and a handler can switch the correction off for a
  // point.
  if (point.isEdgePoint || asks(controller, 'disableCorrectPointAtInnerEdge', point)) return point;
  const { document } = controller.value;
  const { key, offset } = point;
  const length = document.getNode(key)?.text.length ?? 0;
  const takesCaret = (node: unknown) =>
    Inline.isInline(node) && asks(controller, 'isSideSelectable', node);
  // Neighbours are checked before the parent, so moving into a neighbour wins over leaving a link.
  // In an empty text offset 0 is also the end, and the previous sibling is tried first.
  if (offset === 0 && takesCaret(document.getPreviousSibling(key))) {
    return getSiblingTextPoint(controller, key, true) ?? point;
  }
  if (offset === length && takesCaret(document.getNextSibling(key))) {
    return getSiblingTextPoint(controller, key, false) ?? point;
  }
  const parent = document.getParent(key);
  const isPlainInline =
    Inline.isInline(parent) &&
    !asks(controller, 'isVoid', parent) &&
    !asks(controller, 'isSideSelectable', parent);
  if (!isPlainInline) return point;
  // Measures within the whole inline, not within one text. In a link of the texts "ab" and "cd",
  // offset 0 of "cd" is place 2 and stays, while offset 2 is place 4, the link's length, and moves
  // out.
  const place = getOffsetIn(parent, point);
  if (place === 0) {
    // Searches from the link's first text, because the text before the point's own may still
    // belong to the link, for example when the first one is empty.
    const first = parent.getFirstText()?.key ?? key;
    return getSiblingTextPoint(controller, first, true) ?? point;
  }
  if (place !== parent.text.length) return point;
  return getSiblingTextPoint(controller, parent.getLastText()?.key ?? key, false) ?? point;
}

/**
 * Moves the start of a range to the text before a void inline and the end to the text after it, so
 * that the range covers the inline completely.
 */
export function correctPointInVoid(
  controller: EditorController,
  point: AnyPoint,
  isStart: boolean,
): AnyPoint {
  if (point.isEdgePoint) return point;
  const inline = controller.value.document.getClosestInline(point.key);
  if (!inline || !asks(controller, 'isVoid', inline)) return point;
  return getSiblingTextPoint(controller, point.key, isStart) ?? point;
}

/** Selects what the user chose, moved to where a caret may stay. */
export function userSelect(controller: EditorController, selection: Selection): EditorController {
  const { document, selection: prevSelection } = controller.value;
  if (selection.isEqual(prevSelection)) return controller;
  const correct = (point: AnyPoint, isStart: boolean) => {
    const corrected = correctPointAtInlineEdge(controller, point);
    // Only the ends of a range leave a void inline; a collapsed caret may stay inside it.
    return selection.isExpanded ? correctPointInVoid(controller, corrected, isStart) : corrected;
  };
  // Exactly one end counts as the start: the anchor in a forward selection, the focus in a
  // backward one. Swapping them would move both ends of a range inward past a void.
  const isForward = selection.isForward(document);
  const anchor = correct(selection.anchor, isForward);
  // Reusing the corrected anchor keeps a collapsed selection collapsed.
  const focus = selection.isCollapsed ? anchor : correct(selection.focus, !isForward);
  return controller.applyOperation({
    type: 'set_selection',
    selection: selection.merge({ anchor, focus }),
    prevSelection,
  });
}
