/*
 * Places the caret or the selection and switches the editor's focus. Apart from `focus` and
 * `blur`, the commands work out a new selection from the controller's current value and pass it to
 * `select`, which turns it into a `set_selection` operation. Each returns a controller, so that
 * calls can be chained.
 */
import type { EditorController } from '../EditorController.ts';
import type { Node } from '../Element.ts';
import { type AnyPoint, TextPoint } from '../Point.ts';
import { type DistanceUnit, pointAtDistance } from '../pointNavigation.ts';
import { Selection } from '../Selection.ts';

/** Sets exactly this selection. */
export function select(
  controller: EditorController,
  selection: Selection,
  isRecordedAlways = false,
): EditorController {
  const { selection: prevSelection } = controller.value;
  // An unchanged selection makes no operation. `deleteAtRange` passes `true` to get one all the
  // same, because undoing the deletion has to bring that selection back.
  if (!isRecordedAlways && selection.isEqual(prevSelection)) return controller;
  // The operation carries the selection it replaces as well as the new one.
  return controller.applyOperation({ type: 'set_selection', selection, prevSelection });
}

export function focus(controller: EditorController) {
  return controller.setIsFocused(true);
}

export function blur(controller: EditorController) {
  return controller.setIsFocused(false);
}

const selectPoint = (controller: EditorController, point: AnyPoint) =>
  select(controller, Selection.at(point));

export function moveToStart(controller: EditorController) {
  const { document, selection } = controller.value;
  return select(controller, selection.moveToStart(document));
}

export function moveToEnd(controller: EditorController) {
  const { document, selection } = controller.value;
  return select(controller, selection.moveToEnd(document));
}

export function moveToStartOfNode(controller: EditorController, node: Node) {
  return select(controller, controller.value.selection.moveToStartOfNode(node, controller));
}

export function moveToEndOfNode(controller: EditorController, node: Node) {
  return select(controller, controller.value.selection.moveToEndOfNode(node, controller));
}

export function moveToRangeOfNode(controller: EditorController, node: Node) {
  return select(controller, controller.value.selection.moveToRangeOfNode(node, controller));
}

export function moveToStartOfDocument(controller: EditorController) {
  // The document is itself a node, so its start is found like that of any other.
  return moveToStartOfNode(controller, controller.value.document);
}

export function moveToEndOfDocument(controller: EditorController) {
  return moveToEndOfNode(controller, controller.value.document);
}

export function moveToStartOfNextText(controller: EditorController) {
  const { document, selection } = controller.value;
  // The search starts from the end of the selection, so an expanded one is left behind as a whole.
  // Behind the last text there is no next one, and the controller comes back unchanged.
  const next = document.getNextText(selection.getEnd(document).key);
  return next ? selectPoint(controller, new TextPoint({ key: next.key, offset: 0 })) : controller;
}

export function moveAnchorToStartOfNode(controller: EditorController, node: Node) {
  return select(controller, controller.value.selection.moveAnchorToStartOfNode(node, controller));
}

export function moveAnchorToEndOfNode(controller: EditorController, node: Node) {
  return select(controller, controller.value.selection.moveAnchorToEndOfNode(node, controller));
}

export function moveFocusToStartOfNode(controller: EditorController, node: Node) {
  return select(controller, controller.value.selection.moveFocusToStartOfNode(node, controller));
}

export function moveFocusToEndOfNode(controller: EditorController, node: Node) {
  return select(controller, controller.value.selection.moveFocusToEndOfNode(node, controller));
}

/** Moves the caret by characters or words; an expanded selection collapses first. */
export function moveForward(
  controller: EditorController,
  distance = 1,
  unit: DistanceUnit = 'offset',
) {
  const { selection } = controller.value;
  // Only the sign of the distance counts here: with "abc" selected, a distance of 3 ends right
  // behind "c", not three characters further on. A distance of 0 goes to the end.
  if (selection.isExpanded) return distance < 0 ? moveToStart(controller) : moveToEnd(controller);
  return selectPoint(
    controller,
    controller.query(pointAtDistance, selection.focus, distance, unit),
  );
}

export function moveBackward(
  controller: EditorController,
  distance = 1,
  unit: DistanceUnit = 'offset',
) {
  // The negated distance also picks the edge of an expanded selection: the default 1 becomes -1
  // and collapses it to its start.
  return moveForward(controller, -distance, unit);
}
