import type { EngineController } from '../../engine/index.ts';
import {
  type AnyPoint,
  EdgePoint,
  Inline,
  isSelectableBlock,
  pointAtDistance,
  Selection,
  TextPoint,
} from '../../model/index.ts';
import { findRectFromPoint } from '../dom/caretGeometry.ts';
import { CURSOR_WIDTH } from '../dom/geometry.ts';
import { caretRangeFromTargetAndCoord } from '../dom/hitTest.ts';
import { findDOMNodeSafely } from '../dom/lookups.ts';
import { Selector } from '../dom/Selector.ts';

/** Whether the point's paragraph runs to the left, so that the left arrow key moves forward. */
export function isRightToLeftAt(point: AnyPoint, { value }: EngineController): boolean {
  const block = value.document.getClosestBlockFromPoint(point.key);
  const element = block && findDOMNodeSafely(block.key);
  return element != null && getComputedStyle(element).direction === 'rtl';
}

/** Scrolls the closest ancestor that hides an edge of the element at its left or right. */
export function makeElementVisible(element: Element, edge?: string, extra = 0): void {
  const { left, right } = element.getBoundingClientRect();
  const from = (edge === 'end' ? right : left) - extra;
  const to = (edge === 'start' ? left : right) + extra;
  for (
    let current: Element | null = element;
    current && !current.hasAttribute(Selector.content);
    current = current.parentElement
  ) {
    if (current.scrollWidth <= current.clientWidth) continue;
    const view = current.getBoundingClientRect();
    if (view.left <= from && view.right >= to) continue;
    current.scrollLeft += from < view.left ? from - view.left : to - view.right;
    return;
  }
}

/** The caret at the start or end of the visual line that the selection's focus is on. */
export function getSelectionAtLine(
  where: 'start' | 'end',
  controller: EngineController,
  selection: Selection | null = controller.value.selection,
): Selection | null {
  if (!selection) return null;
  const { focus } = selection;
  if (focus.isEdgePoint) {
    const edge = where === 'start' ? 'before' : 'after';
    return Selection.at(new EdgePoint({ key: focus.key, edge }));
  }
  const { document } = controller.value;
  const block = document.getClosestBlock(focus.key);
  const element = block && findDOMNodeSafely(block.key);
  if (!element || !findRectFromPoint(focus, selection.isHanging, controller)) return null;
  makeElementVisible(element, where, CURSOR_WIDTH);
  const line = findRectFromPoint(focus, selection.isHanging, controller);
  if (!line) return null;
  const { left, right } = element.getBoundingClientRect();
  const isLeft = (where === 'start') !== isRightToLeftAt(focus, controller);
  const x = isLeft ? left + 1 : right - 1;
  const y = line.top + line.height / 2;
  const point = caretRangeFromTargetAndCoord(element, x, y, controller)?.anchor;
  if (!point) return null;
  const isInVoid = point.isTextPoint && document.hasVoidParent(point.key, controller);
  return Selection.at(
    isInVoid ? controller.query(pointAtDistance, point, where === 'start' ? -1 : 1) : point,
  );
}

/** The word at a point, or the whole link beside an empty text. */
export function getWordAtPoint(point: AnyPoint, controller: EngineController): Selection | null {
  const { document } = controller.value;
  const word = Selection.selectWordAtPoint(document, point);
  if (!word?.isCollapsed || document.getNode(point.key)?.text !== '') return word;
  const next = document.getNextSibling(point.key);
  if (!Inline.isInline(next) || controller.query('isVoid', next)) return word;
  const behind = document.getNextSibling(next.key);
  if (behind?.isText) return word.set('focus', new TextPoint({ key: behind.key, offset: 0 }));
  return word.moveFocusToEndOfNode(next, controller);
}

/** A right click within the selected text keeps it, for the menu's commands. */
export function shouldSelectOnRightClick(point: AnyPoint, controller: EngineController): boolean {
  const { document, selection } = controller.value;
  return selection.isCollapsed || !selection.isPointInSelection(point, document);
}

/** Extends a selection over the next block that is selected as a whole. */
export function adjustForContinuousSelect(
  selection: Selection,
  direction: 'forward' | 'backward',
  controller: EngineController,
): Selection | null {
  const { focus } = selection;
  if (focus.isTextPoint) return null;
  const far = direction === 'forward' ? 'after' : 'before';
  if (focus.edge !== far) return selection.moveFocusTo(focus.key, far);
  const { document } = controller.value;
  const sibling =
    direction === 'forward'
      ? document.getNextSibling(focus.key)
      : document.getPreviousSibling(focus.key);
  return sibling && isSelectableBlock(sibling, controller)
    ? selection.moveFocusTo(sibling.key, far)
    : null;
}
