/*
 * Typed characters and new lines go through one routine that first makes sure there is a text to
 * type in. An expanded selection is deleted, an invalid one gives way to a caret at the start of
 * the document, and a missing text or paragraph is inserted. Both commands wrap this search and
 * their edit in one `withoutNormalizing` call, since the point found must still name a text when
 * the edit uses it.
 */
import type { EditorController } from '../EditorController.ts';
import { Block, Element } from '../Element.ts';
import type { TextPoint } from '../Point.ts';
import { Selection } from '../Selection.ts';
import { Text } from '../Text.ts';
import { insertEmptyBlock } from './blocks.ts';
import { moveToStartOfDocument, moveToStartOfNode, select } from './caret.ts';
import { del } from './deletion.ts';
import { leaveVoid, splitBlockAt } from './lines.ts';
import { insertNodeByKey } from './nodes.ts';
import { insertTextByKey } from './text.ts';

/** Brings the caret to a place where text can be typed, in a new paragraph if need be. */
function findPlaceToType(controller: EditorController): TextPoint {
  if (controller.value.selection.isExpanded) del(controller);
  if (!Selection.isValidSelection(controller.value.document, controller.value.selection)) {
    moveToStartOfDocument(controller);
  }
  // Read only now, since the steps above may have given the controller a new value.
  const { document, selection } = controller.value;
  const place = leaveVoid(controller, selection.focus, 'after');
  if (place.isTextPoint) {
    if (place !== selection.focus) select(controller, Selection.at(place));
    return place;
  }
  if (place.key === document.key) {
    const first = document.getFirstNode();
    // A document without children is its own first node and gets a default block; another
    // childless element gets an empty text.
    if (first === document) insertNodeByKey(controller, first.key, 0, Block.createDefaultBlock());
    else if (first instanceof Element && !controller.query('isVoid', first)) {
      insertNodeByKey(controller, first.key, 0, Text.create());
    }
    moveToStartOfDocument(controller);
  } else {
    insertEmptyBlock(controller, place);
  }
  // The insertion changed the document, so the search starts over with the new value.
  return findPlaceToType(controller);
}

/** Types a text over the selection. */
export function insertText(controller: EditorController, text: string) {
  return controller.withoutNormalizing(() => {
    const { key, offset } = findPlaceToType(controller);
    const { document, selection } = controller.value;
    // Marks set on the selection win, even an empty list, because `??` passes over null and
    // undefined alone.
    const marks = selection.marks ?? document.getMarksAtPosition(key, offset);
    insertTextByKey(controller, key, offset, text, marks);
    if (selection.marks) select(controller, controller.value.selection.set('marks', null));
  });
}

export function splitBlock(controller: EditorController) {
  return controller.withoutNormalizing(() => {
    // Taken before the search, so that a block missing from this older document is known to have
    // been inserted by it.
    const { document, selection } = controller.value;
    const point = findPlaceToType(controller);
    const block = controller.value.document.getClosestBlock(point.key);
    // Beside a picture, the new line is there already.
    if (!block || (selection.isCollapsed && !document.hasNode(block.key))) return;
    moveToStartOfNode(controller, splitBlockAt(controller, block, point));
  });
}
