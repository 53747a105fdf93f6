/*
 * Deletes through the `deleteAtRange` command, then looks up which end of the range is still in
 * the document.
 */
import type { EditorController } from '../EditorController.ts';
import { TextPoint } from '../Point.ts';
import type { Selection } from '../Selection.ts';

/** Deletes an expanded range and returns it collapsed where the deletion left off. */
export function deleteExpandedAtRange(controller: EditorController, range: Selection): Selection {
  // Sorted before the deletion, while both ends can still be found.
  const { start, end } = range.sort(controller.value.document);
  if (range.isExpanded) controller.command('deleteAtRange', range);
  const { document } = controller.value;
  if (document.hasNode(start.key)) return range.merge({ anchor: start, focus: start });
  if (document.hasNode(end.key)) {
    // What stood before the end in its text is deleted, so the old offset no longer fits.
    const point = end.isTextPoint ? new TextPoint({ key: end.key, offset: 0 }) : end;
    return range.merge({ anchor: point, focus: point });
  }
  return controller.value.selection.moveToFocus();
}
