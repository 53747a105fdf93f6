import type { CorrectionItem } from './corrections.ts';

const letter = /[\p{L}\p{N}]/u;

/**
 * Moves the edits along with what has been written since, and drops those whose own word has
 * changed.
 */
export function followText(item: CorrectionItem): void {
  const { markedText: before, node } = item;
  const after = node.data;
  if (before === after) return;
  item.markedText = after;
  if (!item.target?.edits) return;

  const limit = Math.min(before.length, after.length);
  let start = 0;
  while (start < limit && before[start] === after[start]) start += 1;
  let equalAtEnd = 0;
  while (equalAtEnd < limit - start && before.at(-1 - equalAtEnd) === after.at(-1 - equalAtEnd)) {
    equalAtEnd += 1;
  }
  const end = before.length - equalAtEnd;
  const shift = after.length - before.length;

  item.target.edits = item.target.edits.filter((edit) => {
    const editStart = Number(edit.pos);
    const editEnd = editStart + edit.src.length;
    const isBefore = editEnd <= start;
    if (!isBefore && editStart < end) return false;
    const position = isBefore ? editStart : editStart + shift;
    edit.pos = String(position);
    // What was written right beside a word can belong to it.
    const isTouched = editEnd === start || editStart === end;
    const neighbours = [after[position - 1], after[position + edit.src.length]];
    return !isTouched || !neighbours.some((character) => character && letter.test(character));
  });
}
