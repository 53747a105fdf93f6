import { findTextChange } from 'corvane-utils';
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

  const { start, endBefore: end } = findTextChange(before, after);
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
