/*
 * Inserts, removes and marks characters, either in one text or across a selection. Variants by key
 * resolve the key to a path in the current document and hand over to those by path, which apply
 * operations to the controller. Edits of characters first drop the atomic decorations they would
 * cut. Commands on a range visit each text with normalizing put off, while at a caret the marks
 * are kept on the selection.
 */
import type { EditorController } from '../EditorController.ts';
import { CommandError } from '../errors.ts';
import { Mark, type MarkFields, type MarkLike, setUtils } from '../Mark.ts';
import type { Operation } from '../Operation.ts';
import type { Decoration } from '../overlays.ts';
import type { NodePath } from '../Path.ts';
import type { Selection } from '../Selection.ts';
import { Text } from '../Text.ts';
import { select } from './caret.ts';

// Commands on the characters and marks of single texts and of ranges.

const pathOf = (controller: EditorController, key: string) =>
  controller.value.document.assertPath(key);

interface Stretch {
  marks: readonly Mark[];
  from: number;
  to: number;
}

/** The parts of the leaves that lie in a stretch of the text or touch it. */
function getStretches({ leaves }: Text, start: number, end: number): Stretch[] {
  let leafEnd = 0;
  return leaves.flatMap(({ text, marks }) => {
    const leafStart = leafEnd;
    leafEnd += text.length;
    const from = Math.max(leafStart, start);
    const to = Math.min(leafEnd, end);
    // With `<=`, a leaf that only touches the stretch gives an empty part: for "ab" and "cd", 2 to
    // 3 yields 2–2 and 2–3. Callers must cope with a length of zero.
    return from <= to ? [{ marks, from, to }] : [];
  });
}

/** A decoration of which half would be left, such as the name of a variable. */
function isCut({ start, end }: Decoration, key: string, offset: number): boolean {
  // Both comparisons are strict, so an edit right at an edge cuts nothing. A decoration from 2 to
  // 5 survives an insertion at 2 or 5, but not at 3. If it ends in another text, every offset
  // behind its start cuts it.
  return start.key === key && start.offset < offset && (end.key !== key || end.offset > offset);
}

/** Drops atomic decorations that an edit cuts into. */
function dropCutDecorations(controller: EditorController, key: string, offsets: number[]): void {
  const { decorations } = controller.value;
  const kept = decorations.filter(
    (decoration) =>
      !offsets.some((offset) => isCut(decoration, key, offset)) ||
      !controller.query('isAtomic', decoration.mark),
  );
  // Decorations are set only when one was dropped, so ordinary edits cause no needless change.
  if (kept.length < decorations.length) controller.setDecorations(kept);
}

/** Removes as many characters as `text` has, at most to the end of the text. */
export function removeTextByPath(
  controller: EditorController,
  path: NodePath,
  offset: number,
  text: string,
) {
  const { document, selection } = controller.value;
  const node = document.assertTextByPath(path);
  // Only the length of `text` counts, not its characters. In "hello", offset 3 with five
  // characters ends at 5 and removes "lo".
  const end = Math.min(offset + text.length, node.text.length);
  // An empty `text`, or an offset at or behind the end, changes nothing and leaves decorations
  // alone.
  if (offset >= end) return controller;
  dropCutDecorations(controller, node.key, [offset, end]);
  // An operation carries one set of marks, so a removal across leaves becomes one operation for
  // each. They are all built from the text as it was before the first is applied.
  const removals: Operation[] = getStretches(node, offset, end).map(({ marks, from, to }) => ({
    type: 'remove_text',
    path,
    offset: from,
    text: node.text.slice(from, to),
    marks,
  }));
  // Undoing the removal brings this selection back.
  if (selection.isExpanded) select(controller, selection, true);
  // The last first, so that the places of the others stay.
  for (const removal of removals.reverse()) controller.applyOperation(removal);
  return controller;
}

export function removeTextByKey(
  controller: EditorController,
  key: string,
  offset: number,
  text: string,
) {
  return removeTextByPath(controller, pathOf(controller, key), offset, text);
}

export function insertTextByPath(
  controller: EditorController,
  path: NodePath,
  offset: number,
  text = '',
  marks?: readonly MarkLike[],
) {
  const node = controller.value.document.assertNodeByPath(path);
  if (!(node instanceof Text)) {
    throw new CommandError(
      'insertText',
      `Commands.insertText, target([${path.join(',')}] type: ${node.type}) is not a Text node`,
    );
  }
  dropCutDecorations(controller, node.key, [offset]);
  // Without `marks` the new characters take those found at the offset. An empty list is not
  // replaced, so it inserts unmarked text.
  return controller.applyOperation({
    type: 'insert_text',
    path,
    offset,
    text,
    marks: marks?.map(Mark.create) ?? node.getMarksAtIndex(offset),
  });
}

export function insertTextByKey(
  controller: EditorController,
  key: string,
  offset: number,
  text: string,
  marks?: readonly MarkLike[],
) {
  return insertTextByPath(controller, pathOf(controller, key), offset, text, marks);
}

/** Replaces all characters of a text. */
export function setTextByKey(
  controller: EditorController,
  key: string,
  text: string,
  marks?: readonly MarkLike[],
) {
  const path = pathOf(controller, key);
  const node = controller.value.document.assertTextByPath(path);
  // Between the two steps the text is empty, and normalizing then could remove or join it, which
  // would make `path` point elsewhere.
  return controller.withoutNormalizing(() => {
    removeTextByPath(controller, path, 0, node.text);
    // `node` was read before the removal, so its marks at index 0 can still pass to the new
    // characters.
    insertTextByPath(controller, path, 0, text, marks ?? node.getMarksAtIndex(0));
  });
}

export function addMarkByPath(
  controller: EditorController,
  path: NodePath,
  offset: number,
  length: number,
  markLike: MarkLike,
) {
  const node = controller.value.document.getNodeByPath(path);
  // Unlike an insertion, which throws here, marking something that is not a text is silently
  // ignored.
  if (!(node instanceof Text)) return controller;
  const mark = Mark.create(markLike);
  for (const { marks, from, to } of getStretches(node, offset, offset + length)) {
    // Leaves that have the mark already are left out. Marking 0 to 4 of a bold "ab" and a plain
    // "cd" as bold applies one operation, at offset 2 with length 2.
    if (setUtils.has(marks, mark)) continue;
    controller.applyOperation({ type: 'add_mark', path, offset: from, length: to - from, mark });
  }
  return controller;
}

function addMarkByKey(
  controller: EditorController,
  key: string,
  offset: number,
  length: number,
  mark: MarkLike,
) {
  return addMarkByPath(controller, pathOf(controller, key), offset, length, mark);
}

function removeMarkByPath(
  controller: EditorController,
  path: NodePath,
  offset: number,
  length: number,
  markLike: MarkLike,
) {
  const node = controller.value.document.assertTextByPath(path);
  const mark = Mark.create(markLike);
  // This looks at the whole text, not just the range, so the operation may still cover characters
  // without the mark.
  if (!setUtils.has(node.getMarks(), mark)) return controller;
  return controller.applyOperation({ type: 'remove_mark', path, offset, length, mark });
}

export function removeMarkByKey(
  controller: EditorController,
  key: string,
  offset: number,
  length: number,
  mark: MarkLike,
) {
  return removeMarkByPath(controller, pathOf(controller, key), offset, length, mark);
}

/** Changes the properties of a mark where the text has it. */
export function setMarkByPath(
  controller: EditorController,
  path: NodePath,
  offset: number,
  length: number,
  mark: MarkLike,
  properties: Partial<MarkFields>,
) {
  return controller.applyOperation({
    type: 'set_mark',
    path,
    offset,
    length,
    mark: Mark.create(mark),
    properties,
  });
}

export function setMarkByKey(
  controller: EditorController,
  key: string,
  offset: number,
  length: number,
  mark: MarkLike,
  properties: Partial<MarkFields>,
) {
  return setMarkByPath(controller, pathOf(controller, key), offset, length, mark, properties);
}

function forEachText(
  controller: EditorController,
  range: Selection,
  change: (text: Text, offset: number, length: number) => void,
) {
  if (range.isCollapsed) return controller;
  const { document } = controller.value;
  const { start, end } = range.convertToTextPoints(document);
  // The texts and both end points come from the document before the first change. Normalizing
  // midway could join or remove a text whose key is still to be looked up.
  return controller.withoutNormalizing(() => {
    for (const text of document.getTextsAtRange(range)) {
      const from = text.key === start.key ? start.offset : 0;
      const to = text.key === end.key ? end.offset : text.text.length;
      // The first text runs from the start offset, the last up to the end offset, and those
      // between are taken whole. From 2 in "hello" to 3 in "world", the calls get (2, 3) and (0,
      // 3).
      change(text, from, to - from);
    }
  });
}

function addMarkAtRange(controller: EditorController, range: Selection, markLike: MarkLike) {
  const mark = Mark.create(markLike);
  return forEachText(controller, range, ({ key }, offset, length) => {
    addMarkByKey(controller, key, offset, length, mark);
  });
}

export function removeMarkAtRange(
  controller: EditorController,
  range: Selection,
  markLike: MarkLike,
) {
  const mark = Mark.create(markLike);
  return forEachText(controller, range, ({ key }, offset, length) => {
    removeMarkByKey(controller, key, offset, length, mark);
  });
}

/** Marks the selection, or the next typed text at a caret. */
export function addMark(controller: EditorController, markLike: MarkLike) {
  const { document, selection } = controller.value;
  if (selection.isExpanded) return addMarkAtRange(controller, selection, markLike);
  // Marks already set on the selection win, even an empty list. Otherwise a mark just removed at
  // the caret would come back from the surrounding text.
  const marks = selection.marks ?? document.getInsertMarksAtRange(selection);
  return select(controller, selection.set('marks', setUtils.union(marks, [Mark.create(markLike)])));
}

export function removeMark(controller: EditorController, markLike: MarkLike) {
  const { document, selection } = controller.value;
  if (selection.isExpanded) return removeMarkAtRange(controller, selection, markLike);
  const mark = Mark.create(markLike);
  const marks = selection.marks ?? document.getInsertMarksAtRange(selection);
  // At a caret no text changes. The remaining marks are stored on the selection.
  return select(
    controller,
    selection.set(
      'marks',
      marks.filter((each) => !each.isEqual(mark)),
    ),
  );
}
